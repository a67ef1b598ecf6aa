import { c_oKweAsyncAction, c_oKweAsyncActionType } from '../../../common/base/codes/editorNotices.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import { onPainted } from '../../../common/view/frames.ts';
import { dateFormatOf } from '../../fields/CPresentationField.ts';
import { dateText, localTime } from '../../fields/dateText.ts';
import type { CFieldInstructionTOC } from '../../fields/instructions/CFieldInstructionTOC.ts';
import { CTableOfContentsPr } from '../../references/CTableOfContentsPr.ts';
import type { AddinFieldData, DateTimeSettings } from '../../references/documentFieldCommands.ts';
import type { ReferenceKind, ReferenceTarget } from '../../references/documentReferences.ts';
import type { kwe_docs_api } from '../kwe_docs_api.ts';

/** The types of dates and times, in the order in which people choose them. */
const dateTypes = Array.from({ length: 13 }, (_, index) => `datetime${index + 1}`);

const thai = 0x041e;

/** So many pages can't be laid out while a key waits. */
const longText = 30;

/** Tables of contents, bookmarks, references and fields. */
export const referencesApi = methodsOf<kwe_docs_api>()({
  /** The settings of the table with the cursor. */
  kwe_GetTableOfContentsPr(): CTableOfContentsPr | null {
    const field = this.logicDocument?.currentTable();
    return field ? CTableOfContentsPr.of(field.GetInstruction() as CFieldInstructionTOC) : null;
  },
  /** Puts a table at the cursor, or changes the one that is there. */
  kwe_AddTableOfContents(settings: CTableOfContentsPr): void {
    const { logicDocument: document } = this;
    const styles = document?.getTableStyles(settings.get_Caption() === undefined) ?? [];
    document?.whenStylesCame(styles, () => document.AddTableOfContents(settings));
  },
  /** The ready-made look that such tables have: a `c_oKweTOCStylesType` or a `c_oKweTOFStylesType` number. */
  kwe_GetTableLook(isFigures: boolean): number {
    return this.logicDocument?.Styles?.[isFigures ? 'GetTOFStyleType' : 'GetTOCStylesType']() ?? 0;
  },
  kwe_UpdateTablesOfContents(isOnlyPages = false): void {
    this.onAllPages(() => this.logicDocument?.UpdateTablesOfContents(isOnlyPages));
  },
  kwe_RemoveTableOfContents(): void {
    this.logicDocument?.RemoveTableOfContents();
  },
  kwe_hasTablesOfContents(): boolean {
    const { logicDocument: document } = this;
    return document ? document.tablesOfContents(true).length + document.tablesOfContents(false).length > 0 : false;
  },
  kwe_hasPageReferences(): boolean {
    return (this.logicDocument?.getPageReferences().length ?? 0) > 0;
  },

  kwe_AddBookmark(name: string): void {
    this.logicDocument?.AddBookmark(name);
  },
  kwe_RemoveBookmark(name: string): void {
    this.logicDocument?.RemoveBookmark(name);
  },
  kwe_GoToBookmark(name: string): void {
    this.logicDocument?.GoToBookmark(name, true);
  },

  kwe_getCaptionLabels(): readonly string[] {
    return this.logicDocument?.getCaptionLabels() ?? [];
  },
  kwe_getReferenceTargets(kind: ReferenceKind, label?: string): readonly ReferenceTarget[] {
    return this.logicDocument?.getReferenceTargets(kind, label) ?? [];
  },
  kwe_AddReference(
    kind: ReferenceKind,
    target: ReferenceTarget,
    shown: number,
    isLink: boolean,
    isAboveBelow: boolean,
    label?: string,
  ): void {
    this.logicDocument?.addReferenceTo(kind, target, shown, isLink, isAboveBelow, label);
  },

  /** The code of the field at the cursor; null for none. */
  kwe_GetFieldInstruction(): string | null {
    return this.logicDocument?.GetCurrentComplexField()?.codeInBraces() ?? null;
  },
  /**
   * Puts a field at the cursor, or gives the one that is there another code. False where nobody here can tell what such
   * a field says: it shows what it did, a new one nothing.
   */
  kwe_SetFieldInstruction(instruction: string): boolean {
    const { logicDocument: document } = this;
    const current = document?.GetCurrentComplexField();
    // With the code that it had, a field has nothing new to say.
    if (current && !document!.EditComplexFieldInstruction(current, instruction)) return true;
    const field = current ?? document?.AddComplexField(instruction);
    return !field || field.isUnderstood();
  },
  /** What the field at the cursor shows becomes text. */
  kwe_RemoveField(): void {
    this.logicDocument?.RemoveComplexFieldWrapper();
  },
  /** Brings fields up to date: those at the cursor or of the selection, or all. */
  kwe_UpdateFields(isAll = false): void {
    const update = (): void => this.logicDocument?.UpdateFields(!isAll);
    if (isAll || this.logicDocument?.IsSelectionUse()) this.onAllPages(update);
    else update();
  },
  /** What has all pages laid out takes a while in a long text: it begins once the sign for that is seen. */
  onAllPages(change: () => void): void {
    if ((this.logicDocument?.getPageCount() ?? 0) < longText) {
      change();
      return;
    }
    const action = [c_oKweAsyncActionType.BlockInteraction, c_oKweAsyncAction.Layout] as const;
    let isMade = false;
    const make = (): void => {
      isMade = true;
      change();
    };
    const afterSign = (onArrival: () => void): void => {
      this.sync_StartAction(...action);
      onPainted(() => {
        try {
          // Whoever has gone on before that has it already.
          if (!isMade) onArrival();
        } finally {
          this.sync_EndAction(...action);
        }
      });
    };
    this.waitingChanges.add(make, afterSign, 'none');
  },
  /** Shows the codes of the fields at the cursor or of the selection, or what they say again. */
  kwe_ToggleFieldCodes(): void {
    this.logicDocument?.ToggleFieldCodes();
  },

  /** Add-ins keep data of their own in fields. */
  kwe_AddAddinField(data: AddinFieldData): void {
    this.logicDocument?.AddAddinField(data);
  },
  kwe_GetAllAddinFields(): readonly AddinFieldData[] {
    return this.logicDocument?.getAddinFields() ?? [];
  },
  kwe_SelectAddinField(id: string): boolean {
    return this.logicDocument?.SelectAddinField(id) ?? false;
  },

  /** The formula of the table's cell at the cursor, or one to begin with; null outside of tables. */
  kwe_GetTableFormula(): string | null {
    return this.logicDocument?.getSuggestedFormula() ?? null;
  },
  /** A common format code as the document's formulas have it, and back. */
  kwe_GetNumberPicture(code: string): string {
    return this.logicDocument?.getNumberPicture(code) ?? code;
  },
  kwe_GetPictureCode(picture: string): string {
    return this.logicDocument?.getPictureCode(picture) ?? picture;
  },
  kwe_AddTableFormula(formula: string): void {
    this.logicDocument?.AddTableCellFormula(formula);
  },

  /** The forms that a date or time can have in a language, each with the present one. */
  kwe_getDateTimeForms(language: number): { format: string; text: string }[] {
    const now = localTime(new Date());
    const formats = dateTypes.map((type) => dateFormatOf(type, language));
    // In Thailand most people count the years of the Buddhist calendar.
    const all = language === thai ? formats.flatMap((format) => [format.replace('yyyy', 'bbbb'), format]) : formats;
    const forms = all.map((format) => ({ format, text: dateText(format, now, language) }));
    return forms.filter(({ text }, index) => forms.findIndex((other) => other.text === text) === index);
  },
  kwe_AddDateTime(settings: DateTimeSettings): void {
    this.logicDocument?.AddDateTime(settings);
  },
});
