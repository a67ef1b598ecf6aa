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
  ITERATEDATA_TYPE_LETTER,
  ITERATEDATA_TYPE_WORD,
  CLineStructure_DrawType_ParagraphBackgrounds as ParagraphBackgrounds,
  CLineStructure_DrawType_Strikeouts as Strikeouts,
  CLineStructure_DrawType_Underlines as Underlines,
} from '../../graphics/constants.ts';
import { inkOf } from './inkOf.ts';
import { ObjectToDraw, RecordedGeometry } from './ObjectToDraw.ts';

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

/** The part of a band between two places of its line; nothing where it does not reach. */
function cutBand(band: ObjectToDraw, from: number, to: number): ObjectToDraw | null {
  const ink = inkOf([band]);
  const { pathLst } = band.geometry;
  if (!ink || ink.x >= to || ink.x + ink.w <= from) return null;
  if (ink.x >= from && ink.x + ink.w <= to) return band;
  const [left, right] = [Math.max(ink.x, from), Math.min(ink.x + ink.w, to)];
  const path = pathLst[0]!.memory.AllocPath();
  const [x, y, r, b] = [left, ink.y, right, ink.y + ink.h].map((value) => value * path.pathW) as [
    number,
    number,
    number,
    number,
  ];
  path.moveTo(x, y);
  path.lnTo(r, y);
  path.lnTo(r, b);
  path.lnTo(x, b);
  path.close();
  return new ObjectToDraw(band.brush, band.pen, band.extX, band.extY, new RecordedGeometry([path]), band.transform);
}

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

  /** Appends the pieces that a warp bends. */
  GetAllWarped(out: ObjectToDraw[]): void {
    out.push(...this.of(warpedTypes));
  }

  /** The letters, and the lines under and through them. */
  getText(): ObjectToDraw[] {
    return this.of(textTypes);
  }

  /** Gives each part of the text its piece of the bands under, through and behind the line. */
  shareGrounds(parts: readonly CObjectForDrawArrayWrapper[]): void {
    const letters = this.getContentByDrawingType(Content);
    const places = parts
      .flatMap((part) => {
        const ink = inkOf(part.pieces.filter((piece) => letters.includes(piece)));
        return ink ? [{ part, x: ink.x }] : [];
      })
      .sort((first, second) => first.x - second.x);
    for (const [types, side] of [
      [foregroundTypes, 'foreground'],
      [backgroundTypes, 'background'],
    ] as const) {
      for (const band of this.of(types)) {
        places.forEach(({ part }, index) => {
          // A part reaches to where the next one begins.
          const from = index === 0 ? -Infinity : places[index]!.x;
          const piece = cutBand(band, from, places[index + 1]?.x ?? Infinity);
          if (piece) part[side].push(piece);
        });
      }
    }
  }

  draw(...args: DrawArguments): void {
    for (const piece of this.getText()) piece.draw(...args);
  }

  drawGround(...args: DrawArguments): void {
    for (const piece of this.of([ParagraphBackgrounds, Borders, ...backgroundTypes])) piece.draw(...args);
  }
}

/** A part of a text that an animation plays on its own: letters with what lies behind and over them. */
export class CObjectForDrawArrayWrapper {
  readonly background: ObjectToDraw[] = [];
  readonly foreground: ObjectToDraw[] = [];

  constructor(
    readonly pieces: readonly ObjectToDraw[],
    private readonly transform: CMatrix,
    private readonly theme: CTheme | null,
    private readonly colorMap: ClrMap | null,
  ) {}

  get all(): readonly ObjectToDraw[] {
    return [...this.background, ...this.pieces, ...this.foreground];
  }

  draw(graphics: CGraphicsBase, transform: CMatrix = this.transform): void {
    for (const piece of this.all) piece.draw(graphics, transform, this.theme, this.colorMap);
  }
}

/** The lines of one paragraph. */
export class CParagraphStructure {
  readonly m_aContent: CLineStructure[] = [];
  /** The letters of each word, in the order of the text. */
  readonly m_aWords: ObjectToDraw[][] = [];
  m_aWrapperElementsCache: CObjectForDrawArrayWrapper[] = [];
  private word: ObjectToDraw[] = [];

  constructor(readonly m_oParagraph: object) {}

  addLetter(letter: ObjectToDraw): void {
    this.word.push(letter);
  }

  /** A space, or the end of the paragraph, ends the word. What lies under the space goes with the word before it. */
  checkWord(space?: object): void {
    const last = this.word.at(-1) ?? this.m_aWords.at(-1)?.at(-1);
    if (space) last?.SpaceTextElements.push(space);
    if (this.word.length) this.m_aWords.push(this.word);
    this.word = [];
  }

  /** Cuts the paragraph into words, letters, or nothing smaller. The label of a list plays with what follows it. */
  generateWrappersBySplit(
    kind: number | undefined,
    transform: CMatrix,
    theme: CTheme | null,
    colorMap: ClrMap | null,
  ): void {
    const parts =
      kind === ITERATEDATA_TYPE_WORD
        ? this.m_aWords
        : kind === ITERATEDATA_TYPE_LETTER
          ? this.m_aWords.flat().map((letter) => [letter])
          : [this.m_aWords.flat()];
    const wrappers: CObjectForDrawArrayWrapper[] = [];
    let waiting: ObjectToDraw[] = [];
    parts.forEach((part, index) => {
      waiting.push(...part);
      if (part.every(({ isBulletSymbol }) => isBulletSymbol) && index < parts.length - 1) return;
      wrappers.push(new CObjectForDrawArrayWrapper(waiting, transform, theme, colorMap));
      waiting = [];
    });
    this.m_aWrapperElementsCache = wrappers;
    for (const line of this.m_aContent) line.shareGrounds(wrappers);
  }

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

  /** Calls back with each piece that an animation plays, in the order in which they are painted. */
  forEachAnimationObjectToDraw(callback: (piece: ObjectToDraw) => void): void {
    for (const { m_aWrapperElementsCache } of this.m_aContent)
      for (const wrapper of m_aWrapperElementsCache) wrapper.all.forEach(callback);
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
