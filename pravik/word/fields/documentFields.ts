import { c_oKweError } from '../../common/base/codes/editorNotices.ts';
import { fieldtype_FORMULA, fieldtype_PAGEREF, fieldtype_REF } from '../../common/base/codes/fieldTypes.ts';
import { historydescription_Document_UpdateFields } from '../../common/base/codes/historyDescriptions.ts';
import { changestype_Paragraph_Content } from '../../common/base/codes/lockChecks.ts';
import { editor, g_oTextMeasurer, History } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { getParaDrawing } from '../../common/format/shape/getParaDrawing.ts';
import type { CChangesBase } from '../../common/history/changes/CChangesBase.ts';
import { cultureOf } from '../../common/numbers/culture.ts';
import type { CShape } from '../../common/shapes/objects/CShape.ts';
import type { CDocumentContent } from '../content/CDocumentContent.ts';
import type { CDocument } from '../document/CDocument.ts';
import { docpostype_Content } from '../document/elementTypes.ts';
import { isRunKept } from '../document/forms/findControl.ts';
import { firstNumber } from '../numbering/ListValues.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import { fillTables, numberTables } from '../references/fillTable.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import { countAutoNumbers, type FindNamedList, type NamedList } from './AutoNumbers.ts';
import type { CComplexField } from './CComplexField.ts';
import { FieldSources } from './FieldSources.ts';
import { inOrderOfUpdate } from './fieldOrder.ts';
import { codedIn } from './formulas/keepCellNames.ts';
import { CFieldInstructionFORMULA } from './instructions/CFieldInstructionFORMULA.ts';
import { FieldInstructionREF } from './instructions/referenceInstructions.ts';
import type { ParaFieldChar } from './ParaFieldChar.ts';

const isFormula = (field: CComplexField): boolean => field.CheckType(fieldtype_FORMULA);
/** What says again, or works out, what people fill in elsewhere. */
const isFollowing = (field: CComplexField): boolean => isFormula(field) || field.CheckType(fieldtype_REF);

/** Other programs understand more formulas: whoever fills in a form could not mend the error that would take their place. */
function isRead(field: CComplexField): boolean {
  field.CalculateValue();
  const instruction = field.GetInstruction();
  return !(instruction instanceof CFieldInstructionFORMULA && instruction.Error);
}

const fieldsIn = (paragraphs: readonly Paragraph[], isSelected = false): CComplexField[] => [
  ...new Set(paragraphs.flatMap((paragraph) => paragraph.GetAllFields(isSelected))),
];

/** Fields that are selected with all that they show. */
function wholeFieldsIn(paragraphs: readonly Paragraph[]): CComplexField[] {
  const parts = paragraphs.flatMap((paragraph) => paragraph.getSelectedParts());
  const elements = parts.flatMap(({ run, from, to }) => run.elementsBesideText().slice(from, to));
  const chars = new Set(elements.filter((element): element is ParaFieldChar => element.IsFieldChar()));
  return [...chars].flatMap((char) => {
    const field = char.IsSeparate() ? char.GetComplexField() : null;
    return field && chars.has(field.GetEndChar()!) ? [field] : [];
  });
}

/**
 * Whether a reference that was formatted among other text would lose that look when it is brought up to date: then it looks like
 * its source again. One with several looks, as in a formula of chemistry, would lose those if it kept a look of its own.
 */
function losesLook(field: CComplexField, formatted: ReadonlySet<Paragraph>): boolean {
  const instruction = field.GetInstruction();
  const [source] =
    (instruction instanceof FieldInstructionREF && field.bookmarkOf(instruction.GetBookmarkName())) || [];
  if (!source || formatted.has(source.GetParagraph()!)) return false;
  const parts = field.valueParts().flatMap((one) => one.parts);
  const [first, ...others] = parts.filter(({ run, from, to }) => to > from && !run.IsMathRun());
  return others.every(({ run }) => run.Pr.Is_Equal(first!.run.Pr));
}

/** Whether a field keeps what it says: it is locked itself, or stands in a locked control. */
export function isFieldKept(field: CComplexField): boolean {
  const run = field.GetBeginChar()?.GetRun();
  return field.isLocked() || (run ? isRunKept(run) : false);
}

const linesOf = (changes: readonly CChangesBase[]): Paragraph[] => [
  ...new Set(changes.flatMap(({ Class }) => (Class as Partial<ParaRun>).Paragraph ?? [])),
];

/** The fields of the document, and the numbers that they show. */
export const documentFields = methodsOf<CDocument>()({
  GetFieldsManager(): { GetNewComplexFieldId(): string } {
    return { GetNewComplexFieldId: () => `field${++this.lastFieldId}` };
  },

  /** What parts the arguments of formulas, and the entries of lists in fields. */
  GetListSeparator(): string {
    return this.Settings.ListSeparator || (this.GetDecimalSymbol() === ',' ? ';' : ',');
  },
  /** Its numbers mean the same to everybody who reads them, whatever they write themselves. */
  GetDecimalSymbol(): string {
    const { Settings, Styles } = this;
    return Settings.DecimalSymbol || cultureOf(Styles?.Default.TextPr.Lang.Val).NumberDecimalSeparator;
  },

  /** What a field shows that numbers its paragraph, by the character that begins it. */
  getAutoNumber(begin: ParaFieldChar): string | null {
    const findList: FindNamedList = (name, paragraph) => this.findNamedList(name, paragraph);
    this.autoNumbers ??= new Map(this.getListTexts().flatMap((text) => countAutoNumbers(text, findList)));
    return this.autoNumbers.get(begin) ?? null;
  },

  findNamedList(name: string, paragraph: Paragraph): NamedList | null {
    const { Numbering } = this;
    const num = Numbering.GetNumByName(name);
    if (!num) return null;
    const ownList = Numbering.GetNum(paragraph.GetNumPr()?.NumId ?? '');
    const isOwn = ownList?.GetAbstractNumId() === num.GetAbstractNumId();
    return {
      own: (isOwn && this.getListValues(paragraph)) || [],
      firstOf: (level) => firstNumber(num, level),
      textOf: (level, counts) => num.GetText(level, counts),
    };
  },

  notePageCountField(char: ParaFieldChar): void {
    this.pageCountFields.add(char);
  },

  /** Tells them the new number, also those that number paragraphs; gives the first page whose text has changed by that, or -1. */
  updatePageCountFields(): number {
    let first = -1;
    for (const char of this.pageCountFields) {
      const paragraph = char.GetParagraph();
      const run = char.GetRun();
      if (!run || !paragraph?.IsUseInDocument() || !run.Content.includes(char)) this.pageCountFields.delete(char);
      else {
        const { Parent } = paragraph;
        const isInBox = Parent!.IsDrawingShape() && !Parent!.IsHdrFtr();
        if (!isInBox && !paragraph.isInDocumentFlow() && !paragraph.IsTableCellContent()) continue;
        if (!char.UpdatePageCount(this.getPageCount(), g_oTextMeasurer, run.Get_CompiledPr(false))) continue;
        // Text in a shape has its own room.
        if (isInBox) getParaDrawing((Parent as CDocumentContent).Parent as unknown as CShape)?.layTextForPage();
        else first = first === -1 ? char.GetPage() : Math.min(first, char.GetPage());
      }
    }
    return first;
  },

  /** References whose results somebody has formatted keep that look when they are brought up to date. */
  setMergeFormatComplexFieldOnApplyTextPr(): void {
    const paragraph = this.GetCurrentParagraph(true);
    const place = paragraph?.Get_ParaContentPos(paragraph.Selection.Use);
    const around = place && paragraph!.GetComplexFieldsByPos(place).at(-1)?.ComplexField;
    const formatted = new Set(this.IsSelectionUse() ? this.getSelectedParagraphs() : []);
    const within = wholeFieldsIn([...formatted]).filter((field) => losesLook(field, formatted));
    for (const field of new Set([...within, ...(around ? [around] : [])])) {
      const run = field.GetSeparateChar()?.GetRun();
      if (!run || !field.IsValid() || !field.CheckType(fieldtype_REF) || field.GetInstruction()!.isMergeFormat())
        continue;
      run.AddInstrText(' \\* MERGEFORMAT ', field.GetSeparateChar()!.GetInRunPos());
    }
  },

  getAllFields(): CComplexField[] {
    return fieldsIn(this.getParagraphsOfAllTexts({ All: true }));
  },

  /**
   * Fields that were up to date follow what people change, as a part of that step. Whoever may only fill in a document can't
   * update the others: there, all formulas follow that can be read. Fields of older forms may ask that for whatever repeats them.
   */
  followChanges(changes: readonly CChangesBase[]): void {
    if (!changes.length) return;
    const isForm = this.IsFillingFormMode();
    const isAsked = isForm && fieldsIn(linesOf(changes)).some((field) => field.GetBeginChar()?.GetFFData()?.calcOnExit);
    const mayFollow = (field: CComplexField, wasRight: boolean): boolean =>
      (wasRight || (isForm && isFormula(field) && isRead(field))) && !isFieldKept(field);
    History.skipFormFillingLockCheck(true);
    try {
      if (isAsked) this.calculate(this.getAllFields().filter(isFollowing).filter(isRead));
      this.following.follow(changes, mayFollow);
    } finally {
      History.skipFormFillingLockCheck(false);
    }
    if (this.Action.Description === historydescription_Document_UpdateFields) this.following.forget();
  },

  /** Fields in the lines of these changes that say what they should. */
  findRightFields(changes: readonly CChangesBase[]): ReadonlySet<CComplexField> {
    return new Set(fieldsIn(linesOf(changes)).filter((field) => this.following.isRight(field)));
  },

  /**
   * Two people have both written a total that has followed them, which says both now; or one refers to a clause that the other has
   * moved. Whoever hears of the other has his fields follow again.
   * @param right the fields that the own changes had left right
   */
  calculateTogether(
    own: readonly CChangesBase[],
    others: readonly CChangesBase[],
    right: ReadonlySet<CComplexField>,
  ): void {
    if (!own.length) return;
    // The layout has not come to codes that are back.
    for (const line of new Set(codedIn(own))) line.readFields();
    if (this.IsFillingFormMode()) {
      const known = new Set(linesOf(others));
      this.calculate(fieldsIn(linesOf(own).filter((line) => known.has(line))).filter(isFollowing));
    }
    this.following.trust(right);
    this.following.follow([...own, ...others], (field, wasRight) => wasRight && !isFieldKept(field));
  },

  /** Many fields look for the same in the whole text: it is gathered once for them. */
  withFieldSources(run: () => void): void {
    const { fieldSources: known } = this;
    this.fieldSources ??= new FieldSources(this);
    try {
      run();
    } finally {
      this.fieldSources = known;
    }
  },

  calculate(fields: readonly CComplexField[]): void {
    this.withFieldSources(() => {
      for (const field of inOrderOfUpdate(fields)) {
        if (!field.isInText() || isFieldKept(field)) continue;
        if (field.GetFieldValueText() !== field.CalculateValue()) field.sayAgain();
      }
    });
  },

  /**
   * Brings the stored values of fields up to date: all of them, or those of the selection. Whoever has selected the whole text
   * means the document, with its headers and footers.
   */
  UpdateFields(isBySelection = false): void {
    const isWhole =
      this.GetDocPosType() === docpostype_Content && this.Content.every((element) => element.IsSelectedAll());
    const found = isBySelection && !isWhole ? fieldsIn(this.getSelectedParagraphs(), true) : this.getAllFields();
    const fields = found.filter((field) => !isFieldKept(field));
    if (fields.length === 0) {
      if (found.length) this.tellLocked();
      return;
    }
    const Elements = fields.flatMap((field) => field.GetBeginChar()?.GetParagraph() ?? []);
    if (this.IsSelectionLocked(changestype_Paragraph_Content, { Elements })) return;
    this.runAction(historydescription_Document_UpdateFields, () => {
      // Fields may name pages to which the layout has not come yet.
      if (this.FullRecalc.Continue) this.RecalculateAllAtOnce();
      // The selection follows the texts that change within it.
      const state = this.SaveDocumentState(false);
      const tables: CComplexField[] = [];
      const filled: CComplexField[] = [];
      const pages: CComplexField[] = [];
      let isChanged = false;
      let isLeft = false;
      let hasOtherPages = false;
      const fill = (): void => {
        if (tables.length === 0) return;
        fillTables(this, tables);
        filled.push(...tables.splice(0));
        isChanged = true;
      };
      this.withFieldSources(() => {
        for (const field of inOrderOfUpdate(fields)) {
          const isTable = field.isTable();
          // Others that come after tables name the pages that those have moved.
          if (!isTable) fill();
          if (!field.isInText()) continue;
          if (field.CheckType(fieldtype_PAGEREF)) {
            pages.push(field);
            hasOtherPages ||= field.GetFieldValueText() !== field.CalculateValue();
          }
          if (isTable) tables.push(field);
          else if (field.Update(false, false)) isChanged = true;
          else if (field.keepsResult()) isLeft = true;
        }
        fill();
        // New numbers in the text can move what they and the tables name.
        if (hasOtherPages) numberTables(this, filled, pages);
      });
      if (isChanged) this.Recalculate();
      const { ID, Level } = c_oKweError;
      if (isLeft) editor?.sendEvent('kwe_onError', ID.FieldsLeft, Level.NoCritical);
      if (fields.some((field) => field.saysNoSource()))
        editor?.sendEvent('kwe_onError', ID.ReferencesLost, Level.NoCritical);
      this.LoadDocumentState(state);
    });
  },
});
