import { fieldtype_FORMCHECKBOX } from '../../common/base/codes/fieldTypes.ts';
import { para_InstrText } from '../../common/base/codes/paraItems.ts';
import { History } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { partsBetween, removeParts } from '../annotations/textPlaces.ts';
import type { CComplexField } from './CComplexField.ts';
import { FFData } from './FFData.ts';
import { writeFieldCode } from './fieldCode.ts';
import { placeOfChar } from './fieldUpdate.ts';
import { CFieldInstructionHYPERLINK } from './instructions/referenceInstructions.ts';
import type { ParaFieldChar, ParaInstrText } from './ParaFieldChar.ts';

const isInDocument = (char: ParaFieldChar | null): boolean =>
  placeOfChar(char, false) !== null && char!.GetParagraph()!.IsUseInDocument();

/** Changes the code of a field, or takes the field away. */
export const fieldEditing = methodsOf<CComplexField>()({
  /** Writes another code into the field, with others in braces. What it shows stays until it is brought up to date. */
  ChangeInstruction(line: string): void {
    if (!this.IsValid()) return;
    const start = placeOfChar(this.BeginChar, true);
    const end = placeOfChar(this.SeparateChar ?? this.EndChar, false);
    if (start && end) removeParts(partsBetween(start, end));
    writeFieldCode(this, line, this.BeginChar!.GetRun()!, this.BeginChar!.GetInRunPos() + 1);
    for (const inner of this.InstructionCF) inner.Update(false, false);
    this.isUpdated = false;
    this.isRewritten = true;
    this.Instruction = null;
    this.GetInstruction();
  },

  /** Its code has other names for the same things, of which the value is still right. */
  renameInCode(line: string): void {
    if (this.calculationOfForm() !== null) {
      const [formula] = line.split('\\');
      this.changeFormData(({ textInput }) => {
        textInput!.default = formula!.trim();
      });
      return;
    }
    const { isRewritten } = this;
    this.asValue(() => this.ChangeInstruction(line));
    this.isRewritten = isRewritten;
  },

  /** Where a link leads that is written as a field; null for all other fields, and for links within the document. */
  getAddress(): string | null {
    const instruction = this.GetInstruction();
    const isAddress = instruction instanceof CFieldInstructionHYPERLINK && !instruction.BookmarkName;
    return isAddress && this.HaveValuePart() && this.InstructionCF.length === 0 ? instruction.Link : null;
  },
  setAddress(address: string): void {
    const before = this.getAddress();
    if (before && before !== address) this.renameInCode(this.InstructionLine.replace(before, () => address));
  },

  /** The code as people write it: fields within it stand in braces. */
  codeInBraces(): string {
    return this.codeWith((field) => `{${field.codeInBraces()}}`);
  },

  /** Gives the field's instruction other settings, and writes it anew. */
  SetPr(settings: object): void {
    const instruction = this.GetInstruction();
    if (!this.IsValid() || !instruction) return;
    instruction.SetPr(settings);
    this.ChangeInstruction(instruction.ToString());
  },

  /** A field that looks for a style by its name goes on to find it. */
  renameStyle(known: string, name: string): void {
    const instruction = this.GetInstruction();
    if (instruction?.renameStyle(known, name)) this.renameInCode(instruction.ToString());
  },

  /** The field goes, and what it shows stays as text of its own. */
  RemoveFieldWrap(): void {
    if (!this.IsValid()) return;
    const isAll = !this.HaveValuePart();
    if (!isAll) this.removeBetween(this.EndChar, this.EndChar);
    this.removeBetween(this.BeginChar, isAll ? this.EndChar : this.SeparateChar);
  },

  /** Takes the field away with all that it shows. */
  RemoveField(): void {
    if (this.IsValid()) this.removeBetween(this.BeginChar, this.EndChar);
  },

  /** A field that has lost one of its ends is none: what it showed stays as text. */
  dropIfTorn(): void {
    const { BeginChar: begin, SeparateChar: middle, EndChar: end } = this;
    const [hasBegin, hasMiddle, hasEnd] = [begin, middle, end].map(isInDocument);
    if (hasBegin === hasEnd) return;
    if (hasBegin) this.removeBetween(begin, hasMiddle ? middle : begin);
    else if (hasMiddle) this.removeBetween(middle, middle);
    if (hasEnd) this.removeBetween(end, end);
  },

  /** From one character to another, both included. */
  removeBetween(first: ParaFieldChar | null, last: ParaFieldChar | null): void {
    const [start, end] = [placeOfChar(first, false), placeOfChar(last, true)];
    if (start && end) removeParts(partsBetween(start, end));
  },

  MoveCursorOutsideElement(isBefore = false): void {
    this.MoveCursorToChar(isBefore ? this.BeginChar : this.EndChar, !isBefore);
  },

  MoveCursorToChar(char: ParaFieldChar | null, isBehind: boolean): void {
    const place = placeOfChar(char, isBehind);
    if (!place) return;
    this.LogicDocument?.RemoveSelection?.();
    place.paragraph.Set_ParaContentPos(place.path, false, -1, -1, false);
    place.paragraph.Document_SetThisElementCurrent(false);
  },

  /** Shows the code in place of what the field says, or that again. This is how the text is looked at: nothing is changed. */
  ToggleFieldCodes(): void {
    const { BeginChar: begin, LogicDocument: document } = this;
    const [start, end] = [placeOfChar(begin, false), placeOfChar(this.EndChar, true)];
    if (!begin || !start || !end) return;
    const isShown = !begin.IsShowFieldCode();
    begin.SetShowFieldCode(isShown);
    const found = partsBetween(start, end);
    for (const { run, from, to } of isShown ? [] : found.flatMap(({ parts }) => parts))
      for (const element of run.Content.slice(from, to))
        if (element.Type === para_InstrText) (element as ParaInstrText).hideCode();
    const request = History.getRecalcDataByElements?.(found.map(({ paragraph }) => paragraph));
    if (request) document?.RecalculateWithParams?.(request, false, start.paragraph.GetAbsolutePage(0));
    if (isShown) this.MoveCursorToChar(begin, true);
    else this.MoveCursorToChar(this.SeparateChar ?? this.EndChar, this.SeparateChar !== null);
  },

  /** Checks a box of a form, or takes its mark away. */
  ToggleFormCheckBox(): void {
    if (!this.CheckType(fieldtype_FORMCHECKBOX)) return;
    this.changeFormData((data) => {
      if (!data.checkBox) data.initCheckBox();
      data.checkBox!.checked = !data.isCheckBoxChecked();
    });
  },

  /** Changes what a field of a form says of itself. Undo brings the character back that it was. */
  changeFormData(change: (data: FFData) => void): void {
    const begin = this.BeginChar;
    const run = begin?.GetRun();
    const index = begin?.GetInRunPos() ?? -1;
    if (!begin || !run || index < 0) return;
    const copy = begin.Copy() as ParaFieldChar;
    const data = begin.GetFFData()?.Copy() ?? new FFData();
    change(data);
    copy.ffData = data;
    run.RemoveFromContent(index, 1, true);
    run.AddToContent(index, copy);
    this.ReplaceChar(copy);
  },
});
