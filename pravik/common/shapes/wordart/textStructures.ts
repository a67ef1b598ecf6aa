import type { ClrMap } from '../../format/colors/ClrMap.ts';
import type { CUniFill } from '../../format/fills/CUniFill.ts';
import type { CLn } from '../../format/lines/CLn.ts';
import type { CTheme } from '../../format/theme/CTheme.ts';
import type { CGraphicsBase } from '../../graphics/CGraphicsBase.ts';
import type { CMatrix } from '../../graphics/CMatrix.ts';
import {
  CLineStructure_DrawType_Backgrounds as Backgrounds,
  CLineStructure_DrawType_Borders as Borders,
  CLineStructure_DrawType_Content as Content,
  CLineStructure_DrawType_DStrikeouts as DStrikeouts,
  CLineStructure_DrawType_DUnderlines as DUnderlines,
  CLineStructure_DrawType_Foregrounds as Foregrounds,
  CLineStructure_DrawType_Highlights as Highlights,
  CLineStructure_DrawType_ParagraphBackgrounds as ParagraphBackgrounds,
  CLineStructure_DrawType_Strikeouts as Strikeouts,
  CLineStructure_DrawType_Underlines as Underlines,
} from '../../graphics/constants.ts';
import type { ObjectToDraw } from './ObjectToDraw.ts';

/** What is painted over the letters, and what behind them; in this order. */
const foregroundTypes: readonly number[] = [Foregrounds, Underlines, DUnderlines, Strikeouts, DStrikeouts];
const backgroundTypes: readonly number[] = [Backgrounds, Highlights];
const textTypes: readonly number[] = [Content, ...foregroundTypes];
/** What a warp bends: borders and the shading of paragraphs stay as they are. */
const warpedTypes: readonly number[] = [Content, ...backgroundTypes, ...foregroundTypes];

type DrawArguments = [graphics: CGraphicsBase, matrix?: CMatrix | null, theme?: CTheme | null, map?: ClrMap | null];

export const CompareBrushes = (first: CUniFill | null, second: CUniFill | null): boolean =>
  first === second || (first !== null && second !== null && first.IsIdentical(second));

export const ComparePens = (first: CLn | null, second: CLn | null): boolean =>
  first === second || (first !== null && second !== null && first.IsIdentical(second));

/** The pieces of one line of a paragraph, by what they are. */
export class CLineStructure {
  /** What is being drawn on the line, one of `CLineStructure_DrawType_`. */
  m_nDrawType: number = Content;
  private readonly pieces = new Map<number, ObjectToDraw[]>();

  constructor(readonly m_oLine: object) {}

  getContentByDrawingType(type = this.m_nDrawType): ObjectToDraw[] {
    let list = this.pieces.get(type);
    if (!list) {
      list = [];
      this.pieces.set(type, list);
    }
    return list;
  }

  private of(types: readonly number[]): ObjectToDraw[] {
    return types.flatMap((type) => this.pieces.get(type) ?? []);
  }

  isForegroundDrawType(): boolean {
    return foregroundTypes.includes(this.m_nDrawType);
  }

  /** Appends the pieces that a warp bends. */
  GetAllWarped(out: ObjectToDraw[]): void {
    out.push(...this.of(warpedTypes));
  }

  /** The letters, and the lines under and through them. */
  getText(): ObjectToDraw[] {
    return this.of(textTypes);
  }

  draw(...args: DrawArguments): void {
    for (const piece of this.getText()) piece.draw(...args);
  }

  drawGround(...args: DrawArguments): void {
    for (const piece of this.of([ParagraphBackgrounds, Borders, ...backgroundTypes])) piece.draw(...args);
  }
}

/** The lines of one paragraph. */
export class CParagraphStructure {
  readonly m_aContent: CLineStructure[] = [];

  constructor(readonly m_oParagraph: object) {}

  lineOf(line: object): CLineStructure | undefined {
    return this.m_aContent.findLast(({ m_oLine }) => m_oLine === line);
  }
}

/** A text as geometry: its paragraphs, and the lines as they stand under each other. */
export class CDocContentStructure {
  readonly m_aContent: CParagraphStructure[] = [];
  /** For each line that a reader sees, what stands in it: in a table several lines stand side by side. */
  m_aByLines: CLineStructure[][] = [];
  /** The drawings that stand in the text. */
  m_aDrawingsStruct: { Draw?(graphics: CGraphicsBase): void }[] = [];

  /** Behind all letters lie the grounds of all lines. */
  draw(...args: DrawArguments): void {
    for (const drawing of this.m_aDrawingsStruct) drawing.Draw?.(args[0]);
    const lines = this.m_aContent.flatMap(({ m_aContent }) => m_aContent);
    for (const line of lines) line.drawGround(...args);
    for (const line of lines) line.draw(...args);
  }

  /** Makes one piece of those on a line that paint alike, so that a fill runs over all of them. */
  checkUnionPaths(): void {
    for (const lines of this.m_aByLines) {
      const merged: ObjectToDraw[] = [];
      for (const line of lines) {
        for (const piece of line.getText()) {
          const same = merged.find(
            ({ brush, pen }) => CompareBrushes(brush, piece.brush) && ComparePens(pen, piece.pen),
          );
          if (same) same.geometry.pathLst.push(...piece.geometry.pathLst.splice(0));
          else merged.push(piece);
        }
      }
    }
  }
}
