import {
  fieldtype_HYPERLINK,
  fieldtype_MERGEFIELD,
  fieldtype_NOTEREF,
  fieldtype_PAGEREF,
  fieldtype_REF,
} from '../../common/base/codes/fieldTypes.ts';
import {
  para_EndnoteReference,
  para_FieldChar,
  para_FootnoteReference,
  para_NewLine,
  para_Space,
  para_Tab,
} from '../../common/base/codes/paraItems.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { CRunElementBase } from '../../common/formatting/text/CRunElementBase.ts';
import type { ParaDrawing } from '../drawing/ParaDrawing.ts';
import type { CComplexField } from '../fields/CComplexField.ts';
import type { CComplexFieldStatePos } from '../fields/CComplexFieldStatePos.ts';
import { placeOfChar } from '../fields/fieldUpdate.ts';
import { CFieldInstructionSEQ } from '../fields/instructions/CFieldInstructionSEQ.ts';
import { CFieldInstructionTOC } from '../fields/instructions/CFieldInstructionTOC.ts';
import { CFieldInstructionPAGEREF } from '../fields/instructions/referenceInstructions.ts';
import type { ParaFieldChar } from '../fields/ParaFieldChar.ts';
import type { CFootEndnote } from '../notes/CFootEndnote.ts';
import type { CRunFootnoteReference } from '../run/elements/noteReferences.ts';
import type { CParagraphContentPos } from './caret/CParagraphContentPos.ts';
import type { Paragraph } from './Paragraph.ts';

/** Levels count from 1 here. */
export interface OutlineOptions {
  SkipEmptyParagraphs?: boolean;
  OutlineStart?: number;
  OutlineEnd?: number;
  Styles?: readonly { Name: string; Lvl?: number }[];
  SkipDrawings?: boolean;
  SkipTables?: boolean;
}

export interface OutlineEntry {
  Paragraph: Paragraph;
  /** From 0. */
  Lvl: number;
}

/** Fields that say the same wherever they stand. */
const references = [fieldtype_REF, fieldtype_PAGEREF, fieldtype_NOTEREF, fieldtype_MERGEFIELD];
const blank: readonly number[] = [para_Space, para_Tab, para_NewLine];

/** The text of a drawing, or of the note that a reference stands for. */
export function paragraphsIn(element: CRunElementBase): Paragraph[] {
  if (element.IsDrawing()) return (element as ParaDrawing).GetAllParagraphs({ All: true });
  const isReference = element.Type === para_FootnoteReference || element.Type === para_EndnoteReference;
  const note = isReference ? (element as CRunFootnoteReference).GetFootnote() : null;
  return (note as CFootEndnote | null)?.GetAllParagraphs({ All: true }) ?? [];
}

/** Fields, headings and references to notes. */
export const paragraphFields = methodsOf<Paragraph>()({
  // Fields

  /** The complex fields around the cursor, the outermost first. */
  GetCurrentComplexFields(): CComplexFieldStatePos[] {
    return this.GetComplexFieldsByPos(this.Get_ParaContentPos()).filter((field) => field.ComplexField?.IsUse());
  },

  /** The field in whose stored value a place lies, while something else is shown there. */
  hiddenValueAround(place: CParagraphContentPos): CComplexField | null {
    const isHidden = (one: CComplexFieldStatePos): boolean => !one.IsFieldCode() && one.ComplexField!.hidesValue();
    const field = this.GetComplexFieldsByPos(place).find(isHidden)?.ComplexField;
    const isHere = [field?.GetBeginChar(), field?.GetEndChar()].every((char) => char?.GetParagraph() === this);
    return isHere ? field! : null;
  },

  /**
   * What a field shows itself is one sign: a press on it sets the cursor behind that sign, among what is stored there. Nothing
   * may be written where nobody sees it, and what is selected there is the field.
   */
  leaveHiddenValue(): void {
    const isSelected = this.Selection.Use;
    const places = isSelected ? this.getSelectedRange() : [this.Get_ParaContentPos()];
    const fields = places.map((place) => this.hiddenValueAround(place));
    if (!fields.some(Boolean)) return;
    const isWhole = isSelected && fields[0] === fields[1] && !this.isSamePlace(places[0]!, places[1]!);
    const [start, end] = places.map((place, index) => {
      const field = fields[index];
      const char = isWhole && index === 0 ? field!.GetBeginChar() : (field?.GetEndChar() ?? null);
      return placeOfChar(char, char?.IsEnd() === true)?.path ?? place;
    });
    if (end) this.selectRange(start!, end);
    else this.Set_ParaContentPos(start!, false, -1, -1, false);
  },

  /**
   * Nobody sees where a field begins and ends: who has selected all that it shows means the field. What takes its place would
   * go when it is brought up to date. The text of a link or of a form's field can be another one.
   *
   * Text that is copied takes references along, while those that are selected alone give their words. What is taken to another
   * place stays what it was there: only what people write into forms is no more than words.
   */
  selectWholeFields(use: 'replaced' | 'copied' | 'taken' = 'replaced'): void {
    if (!this.Selection.Use) return;
    let [start, end] = this.getSelectedRange();
    if (this.isSamePlace(start, end)) return;
    const isBack = this.getSelectionStartPos().Compare(this.getSelectionEndPos()) > 0;
    const { EndOfWords } = this.Selection;
    const [before, behind] = [this.GetPrevRunElement(start), this.GetNextRunElement(end)];
    for (const char of [before, behind]) {
      const field = char?.IsFieldChar() ? (char as ParaFieldChar).GetComplexField() : null;
      if (!field?.IsValid() || field.BeginChar!.ffData) continue;
      const [first, last] = [placeOfChar(field.BeginChar, false), placeOfChar(field.EndChar, true)];
      if (first?.paragraph !== this || last?.paragraph !== this) continue;
      if (use !== 'taken' && field.CheckType(fieldtype_HYPERLINK)) {
        const isFromText = use === 'replaced' && behind === field.EndChar && first.path.Compare(start) >= 0;
        if (!isFromText) continue;
        const value = this.isSamePlace(start, first.path) ? placeOfChar(field.SeparateChar, true) : null;
        if (value) {
          this.selectRange(value.path, end);
          return;
        }
      }
      const hasStart = before === field.SeparateChar || first.path.Compare(start) >= 0;
      const hasEnd = behind === field.EndChar || last.path.Compare(end) <= 0;
      if (!hasStart || !hasEnd) continue;
      const isAlone = before === field.SeparateChar && behind === field.EndChar;
      if (use === 'copied' && (isAlone || !references.some((type) => field.CheckType(type)))) continue;
      if (first.path.Compare(start) < 0) start = first.path;
      if (last.path.Compare(end) > 0) end = last.path;
      if (isBack) this.selectRange(end, start);
      else this.selectRange(start, end);
      this.Selection.EndOfWords = EndOfWords;
    }
  },

  /** A field goes with its last letter: nobody would see it, and what is written there would go when it is brought up to date. */
  dropEmptiedField(): void {
    const field = this.GetComplexFieldsByPos(this.Get_ParaContentPos()).at(-1)?.ComplexField;
    if (!field?.HaveValuePart() || field.BeginChar!.ffData || this.LogicDocument?.IsTrackRevisions()) return;
    const [value, ...others] = field.valueParts();
    const [start, end] = [placeOfChar(field.BeginChar, false), placeOfChar(field.EndChar, true)];
    if (others.length || value?.parts.length !== 0 || !start || !end) return;
    this.selectRange(start.path, end.path);
    this.removeSelected(1, false);
    // What is typed where a link was is none, and looks like none.
    const left = field.CheckType(fieldtype_HYPERLINK) ? this.getCurrentRun() : null;
    if (left?.Content.length === 0) this.enterRunBehind(left);
  },

  /** Whether something that a field shows itself stands between two places. */
  isFieldBetween(one: CParagraphContentPos, other: CParagraphContentPos): boolean {
    const [start, end] = one.Compare(other) < 0 ? [one, other] : [other, one];
    return this.partsBetween(start, end).some(({ run, from, to }) =>
      run.Content.slice(from, to).some((element) => element.IsFieldChar() && (element as ParaFieldChar).IsVisual()),
    );
  },

  GetComplexFieldsByXY(x: number, y: number, page: number): CComplexFieldStatePos[] {
    const position = this.getSearchPosByXY(x, y, page).getPos();
    return position ? this.GetComplexFieldsByPos(position) : [];
  },

  /** The fields of the paragraph, with those in its drawings and notes; or those of the selection, or of the cursor. */
  GetAllFields(isUseSelection = false, into: CComplexField[] = []): CComplexField[] {
    const add = (field: CComplexField | null): void => {
      if (field?.IsValid() && !into.includes(field)) into.push(field);
    };
    if (isUseSelection && !this.Selection.Use) {
      for (const { ComplexField } of this.GetCurrentComplexFields()) add(ComplexField);
      return into;
    }
    const parts = isUseSelection
      ? this.getSelectedParts()
      : this.partsBetween(this.Get_StartPos(), this.Get_EndPos(true));
    for (const { run, from, to } of parts)
      for (const element of run.elementsBesideText().slice(from, to))
        if (element.Type === para_FieldChar) add((element as ParaFieldChar).GetComplexField());
        else for (const paragraph of paragraphsIn(element)) paragraph.GetAllFields(false, into);
    return into;
  },

  /** A field under a point that shows a page number and leads there. */
  CheckPageRefLink(x: number, y: number, page: number): CComplexField | null {
    const fields = this.GetComplexFieldsByXY(x, y, page).flatMap(({ ComplexField }) => ComplexField ?? []);
    return (
      fields.find((field) => {
        const instruction = field.GetInstruction();
        return instruction instanceof CFieldInstructionPAGEREF && instruction.IsHyperlink();
      }) ?? null
    );
  },

  /** The first table of contents that begins here, not one of figures. */
  GetTableOfContents(_isUnique = false, isCheckingFields = true): CComplexField | null {
    const isContents = (field: CComplexField): boolean => {
      const instruction = field.GetInstruction();
      return instruction instanceof CFieldInstructionTOC && instruction.IsTableOfContents();
    };
    return isCheckingFields ? (this.GetAllFields().find(isContents) ?? null) : null;
  },

  /** Where the last number of a kind of captions ends. */
  private_GetLastSEQPos(caption: string): CParagraphContentPos | null {
    for (const { run } of this.partsBetween(this.Get_StartPos(), this.Get_EndPos(false)).reverse()) {
      const at = run.Content.findLastIndex((element) => {
        const field = element.Type === para_FieldChar ? (element as ParaFieldChar).GetComplexField() : null;
        const instruction = field?.GetInstruction();
        return instruction instanceof CFieldInstructionSEQ && instruction.CheckId(caption);
      });
      if (at < 0) continue;
      const place = this.Get_PosByElement(run)!;
      place.Add(at + 1);
      return place;
    }
    return null;
  },

  /** A reference to a caption's text needs some text behind the number. */
  CanAddRefAfterSEQ(caption: string): boolean {
    const start = this.LogicDocument ? this.private_GetLastSEQPos(caption) : null;
    if (!start) return false;
    return this.partsBetween(start, this.Get_EndPos(false)).some(({ run, from, to }) =>
      run.Content.slice(from, to).some((element) => !blank.includes(element.Type)),
    );
  },

  // Headings

  /** The level of a heading, from 0 to 8. */
  GetOutlineLvl(): number | undefined {
    const { OutlineLvl } = this.Get_CompiledPr2(false).ParaPr;
    return OutlineLvl !== undefined && OutlineLvl >= 0 && OutlineLvl <= 8 ? OutlineLvl : undefined;
  },

  /** The list of headings shows those of the document's own text, also inside content controls. */
  UpdateDocumentOutline(): void {
    const document = this.LogicDocument;
    const outline = this.bFromDocument ? document?.GetDocumentOutline?.() : null;
    if (!outline?.IsUse()) return;
    const isOwnText = !this.IsTableCellContent() && (this.Parent?.GetTopDocumentContent() as unknown) === document;
    if (isOwnText) outline.CheckParagraph(this);
  },

  /** Adds the paragraph, if it is a heading of the levels or styles that are asked for, and the headings in its drawings. */
  GetOutlineParagraphs(into: OutlineEntry[], options?: OutlineOptions | null): void {
    const isEmpty = this.IsEmpty({ SkipNewLine: true, SkipComplexFields: true });
    if (isEmpty && options?.SkipEmptyParagraphs !== false) return;
    const level = this.GetOutlineLvl();
    const { OutlineStart: start = -1, OutlineEnd: end = -1 } = options ?? { OutlineStart: 1, OutlineEnd: 9 };
    const isInRange = start !== -1 && end !== -1 && level !== undefined && level >= start - 1 && level <= end - 1;
    if (isInRange) into.push({ Paragraph: this, Lvl: level });
    else if (options?.Styles?.length) {
      const styles = this.LogicDocument?.GetStyles();
      const name = styles?.Get?.(this.Style_Get() ?? styles.GetDefaultParagraph())?.GetName();
      if (name === undefined) return;
      const entry = options.Styles.find((one) => one.Name === name);
      if (entry) {
        into.push({ Paragraph: this, Lvl: (entry.Lvl ?? 1) - 1 });
        return;
      }
    }
    if (options?.SkipDrawings) return;
    for (const drawing of this.GetAllDrawingObjects())
      for (const content of drawing.GetAllDocContents()) content.GetOutlineParagraphs(into, options);
  },

  // Notes

  /** Takes the cursor to the next or previous reference to a note; from the cursor, if asked, or through all of the text. */
  GotoFootnoteRef(isNext: boolean, isFromCurrent: boolean, isFootnotes: boolean, isEndnotes: boolean): boolean {
    const [start, end] = this.Selection.Use ? this.getSelectedRange() : [null, null];
    const current = (isNext ? end : start) ?? this.Get_ParaContentPos();
    const places: CParagraphContentPos[] = [];
    for (const { run } of this.partsBetween(this.Get_StartPos(), this.Get_EndPos(false)))
      for (const [index, element] of run.Content.entries()) {
        const isMeant =
          (isFootnotes && element.Type === para_FootnoteReference) ||
          (isEndnotes && element.Type === para_EndnoteReference);
        if (!isMeant) continue;
        const place = this.Get_PosByElement(run)!;
        place.Add(index);
        places.push(place);
      }
    const isBehind = (place: CParagraphContentPos): boolean =>
      place.Compare(current) * (isNext ? 1 : -1) > 0 && !this.isSamePlace(place, current);
    const ordered = isNext ? places : places.reverse();
    const found = isFromCurrent ? ordered.find(isBehind) : ordered[0];
    if (!found) return false;
    this.RemoveSelection();
    this.Set_ParaContentPos(found, false, -1, -1, false);
    this.Document_SetThisElementCurrent(false);
    return true;
  },
});
