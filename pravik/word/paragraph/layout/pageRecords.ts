import type { CTextPr } from '../../../common/formatting/text/CTextPr.ts';
import { CDocumentBounds, shiftRoom } from '../../document/layout/CDocumentBounds.ts';
import type { ParaDrawing } from '../../drawing/ParaDrawing.ts';
import type { CComplexFieldStatePos } from '../../fields/CComplexFieldStatePos.ts';
import type { CParagraphRecalculateStateInfo } from './CParagraphRecalculateStateInfo.ts';

/** What is still open behind a piece of text: comments, complex fields, ranges that may be edited. */
export class CParagraphEndInfo {
  Comments: string[] = [];
  ComplexFields: CComplexFieldStatePos[] = [];
  PermRanges: string[] = [];

  SetFromPRSI(state: CParagraphRecalculateStateInfo): void {
    this.Comments = state.Comments;
    this.ComplexFields = state.ComplexFields;
    this.PermRanges = state.PermRanges;
  }

  GetComments(): string[] {
    return this.Comments;
  }

  GetComplexFields(): CComplexFieldStatePos[] {
    return this.ComplexFields;
  }

  GetPermRanges(): string[] {
    return this.PermRanges;
  }

  IsEqual(other: CParagraphEndInfo): boolean {
    const same = <T>(one: readonly T[], two: readonly T[], equal = (a: T, b: T): boolean => a === b): boolean =>
      one.length === two.length && one.every((entry, index) => equal(entry, two[index]!));
    return (
      same(this.Comments, other.Comments) &&
      same(this.PermRanges, other.PermRanges) &&
      same(this.ComplexFields, other.ComplexFields, (a, b) => a.IsEqual(b))
    );
  }
}

/** The state behind the whole paragraph, good for one recalculation. */
export class CParagraphWholeEndInfo extends CParagraphEndInfo {
  private recalcId: number | null = null;

  SetRecalcId(id: number): void {
    this.recalcId = id;
  }

  CheckRecalcId(id: number): boolean {
    return this.recalcId === id;
  }
}

/** The state behind the last line of a page. */
export class CParagraphPageEndInfo extends CParagraphEndInfo {
  /** What a run that goes on on the next page has to know there. */
  RunRecalcInfo: object | null = null;

  Copy(): CParagraphPageEndInfo {
    const copy = new CParagraphPageEndInfo();
    copy.Comments = [...this.Comments];
    copy.PermRanges = [...this.PermRanges];
    copy.ComplexFields = this.ComplexFields.filter(({ ComplexField }) => ComplexField?.IsUse()).map((field) =>
      field.Copy(),
    );
    return copy;
  }
}

/** A page of a paragraph, and the frame that its content had there. */
export class CParaPage {
  X: number;
  Y: number;
  XLimit: number;
  YLimit: number;
  FirstLine: number;
  Bounds: CDocumentBounds;
  StartLine: number;
  EndLine: number;
  /** The floating drawings anchored here. */
  Drawings: ParaDrawing[] = [];
  EndInfo = new CParagraphPageEndInfo();
  /** What a page that was skipped hands on. */
  TextPr: CTextPr | null = null;

  constructor(x: number, y: number, xLimit: number, yLimit: number, firstLine: number) {
    this.X = x;
    this.Y = y;
    this.XLimit = xLimit;
    this.YLimit = yLimit;
    this.FirstLine = firstLine;
    this.StartLine = firstLine;
    this.EndLine = firstLine;
    this.Bounds = new CDocumentBounds(x, y, xLimit, y);
  }

  Set_EndLine(line: number): void {
    this.EndLine = line;
  }

  Shift(dx: number, dy: number): void {
    shiftRoom(this, dx, dy);
  }

  Copy(): CParaPage {
    const copy = new CParaPage(this.X, this.Y, this.XLimit, this.YLimit, this.FirstLine);
    copy.Bounds = this.Bounds.Copy();
    copy.StartLine = this.StartLine;
    copy.EndLine = this.EndLine;
    copy.Drawings = [...this.Drawings];
    copy.EndInfo = this.EndInfo.Copy();
    return copy;
  }
}
