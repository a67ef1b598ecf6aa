import { ProtectionEdit } from '../../common/base/codes/binary/documentBinary.ts';
import { c_oSerProp_secPrType } from '../../common/base/codes/binary/documentProperties.ts';
import { c_oKweError } from '../../common/base/codes/editorNotices.ts';
import * as codes from '../../common/base/codes/lockChecks.ts';
import { editor } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { keptOf } from '../../common/base/records/keptItems.ts';
import { getParaDrawing } from '../../common/format/shape/getParaDrawing.ts';
import { isOfCurrentUser } from '../../common/formatting/ReviewInfo.ts';
import { textStepOf } from '../../common/history/textSteps.ts';
import { ParagraphPermStart } from '../annotations/permissionMarks.ts';
import { RangePermProp } from '../interface/RangePermProp.ts';
import type { CParagraphContentPos } from '../paragraph/caret/CParagraphContentPos.ts';
import type { CParagraphContentBase } from '../paragraph/items/CParagraphContentBase.ts';
import { allItems } from '../paragraph/items/itemWalks.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { CRevisionsChange } from '../review/CRevisionsChange.ts';
import type { CTable } from '../table/CTable.ts';
import type { CTableRow } from '../table/CTableRow.ts';
import type { CTableCell } from '../table/cell/CTableCell.ts';
import type { CDocument } from './CDocument.ts';
import { controlsAround } from './forms/findControl.ts';

// One answer to the question whether something may be changed here. It follows from the mode of the editor, from what
// protects the document, and from the ranges and forms that are open to everybody or to this person.

/** What may be done to the text of a permitted range. */
const forText: readonly number[] = [
  codes.changestype_Paragraph_Content,
  codes.changestype_Paragraph_Properties,
  codes.changestype_Paragraph_AddText,
  codes.changestype_Paragraph_TextProperties,
  codes.changestype_Document_Content,
  codes.changestype_Document_Content_Add,
  codes.changestype_Remove,
  codes.changestype_Delete,
  codes.changestype_Text_Props,
];
/** The same for anything within one. */
const forRanges: readonly number[] = [
  ...forText,
  codes.changestype_Table_Properties,
  codes.changestype_Table_RemoveCells,
  codes.changestype_ContentControl_Add,
  codes.changestype_ContentControl_Remove,
  codes.changestype_ContentControl_Properties,
];
/** What fills a form in. */
const forForms: readonly number[] = [
  codes.changestype_Paragraph_Content,
  codes.changestype_Paragraph_AddText,
  codes.changestype_Document_Content,
  codes.changestype_Document_Content_Add,
  codes.changestype_Remove,
  codes.changestype_Delete,
  codes.changestype_ContentControl_Properties,
];

/** What a command changes beside the selection, or in its place. */
export interface CheckedData {
  readonly CheckType?: number;
  readonly Element?: object;
  readonly Elements?: readonly object[];
}

interface Place {
  readonly paragraph: Paragraph;
  readonly position: CParagraphContentPos;
}

const elementsOf = (data?: CheckedData | null): readonly object[] =>
  data?.Elements ?? (data?.Element ? [data.Element] : []);

/** The paragraphs that an element lies in or holds. */
export function paragraphsOf(element: object): Paragraph[] {
  const { IsParagraph, GetParagraph, GetAllParagraphs, Content } = element as Partial<Paragraph> & {
    GetParagraph?(): Paragraph | null;
    Content?: { GetAllParagraphs?(options: object): Paragraph[] };
  };
  if (IsParagraph?.call(element)) return [element as Paragraph];
  const own = GetParagraph?.call(element) ?? (element as { Paragraph?: Paragraph | null }).Paragraph;
  if (own) return [own];
  if ('CellsInfo' in element) return (element as CTableRow).Content.flatMap(paragraphsOf);
  return GetAllParagraphs?.call(element, { All: true }) ?? Content?.GetAllParagraphs?.({ All: true }) ?? [];
}

export const documentPermissions = methodsOf<CDocument>()({
  // What holds for the whole document

  /** What is left to do, of `ProtectionEdit`; `none` stands for everything. */
  getRestriction(): number {
    const ofHost = editor?.isReviewOnly ? ProtectionEdit.trackedChanges : ProtectionEdit.none;
    const ofDocument = this.Settings.DocumentProtection?.allowed || ofHost;
    const protection =
      this.isCommenting && ofDocument !== ProtectionEdit.readOnly ? ProtectionEdit.comments : ofDocument;
    const isStricter = protection === ProtectionEdit.readOnly || protection === ProtectionEdit.comments;
    return this.isFilling && !isStricter ? ProtectionEdit.forms : protection;
  },
  IsViewModeInEditor(): boolean {
    return this.getRestriction() === ProtectionEdit.readOnly;
  },
  IsEditCommentsMode(): boolean {
    return this.getRestriction() === ProtectionEdit.comments;
  },
  IsFillingFormMode(): boolean {
    return this.getRestriction() === ProtectionEdit.forms;
  },
  /** Everybody may only suggest changes. */
  isTrackingKept(): boolean {
    return this.getRestriction() === ProtectionEdit.trackedChanges;
  },
  /** Where changes are only suggested, others decide about them; people can take back their own. */
  maySettle(change: CRevisionsChange | null, isAccepted: boolean): boolean {
    const isAllowed = !this.isTrackingKept() || (!isAccepted && change !== null && isOfCurrentUser(change));
    if (!isAllowed) this.tellProtected();
    return isAllowed;
  },
  /** Whether the text as such can be edited. */
  CanEdit(): boolean {
    const restriction = this.getRestriction();
    return restriction === ProtectionEdit.none || restriction === ProtectionEdit.trackedChanges;
  },

  /** Whether people may change all of a table: a protected document may leave them the text of some cells alone. */
  isTableOpen(table: CTable): boolean {
    return this.CanEdit() || this.IsPermRangeEditing(codes.changestype_Paragraph_Content, { Elements: [table] });
  },

  // The question before each command

  IsSelectionLocked(
    checkType?: number,
    data?: object | null,
    _isForgivenLater?: boolean,
    isIgnoreCanEdit = false,
    callback?: (isLocked: boolean) => void,
    description?: number,
  ): boolean {
    const isLocked = !this.Action.Start && !this.CanPerformAction(isIgnoreCanEdit, checkType, data, true, description);
    callback?.(isLocked);
    return isLocked;
  },
  Document_Is_SelectionLocked(
    checkType?: number,
    data?: object | null,
    isForgivenLater?: boolean,
    isIgnoreCanEdit?: boolean,
    callback?: (isLocked: boolean) => void,
    description?: number,
  ): boolean {
    return this.IsSelectionLocked(checkType, data, isForgivenLater, isIgnoreCanEdit, callback, description);
  },

  CanPerformAction(
    isIgnoreCanEdit = false,
    checkType?: number,
    data?: CheckedData | null,
    isNoticeSent = false,
    description?: number,
  ): boolean {
    // Comments are no change of the text: a protection may leave them, and so does the reading view.
    const isOfComments = textStepOf(description)?.changes === 'comments';
    // Whoever only reads, or looks at the document as it would be, changes nothing.
    if (editor?.isReading || (this.isOnlyShown() && !(isOfComments && this.isReadMode()))) return false;
    if (this.CanEdit() || isIgnoreCanEdit) return true;
    if (isOfComments) return this.IsEditCommentsMode();
    if (this.IsPermRangeEditing(checkType, data, description)) return true;
    if (this.IsFillingFormMode() && this.isFormOpen(checkType, data, description)) return true;
    if (isNoticeSent) this.tellProtected();
    return false;
  },

  tellProtected(): void {
    const { ID, Level } = c_oKweError;
    editor?.sendEvent('kwe_onError', ID.EditProtectedRange, Level.NoCritical);
  },

  tellLocked(): void {
    const { ID, Level } = c_oKweError;
    editor?.sendEvent('kwe_onError', ID.LockedControl, Level.NoCritical);
  },

  /** Tells the interface what may be edited here, where that is not everything. */
  UpdateInterfaceRangePermPr(): void {
    if (!this.IsViewModeInEditor() && !this.IsEditCommentsMode()) return;
    const props = new RangePermProp();
    props.editText = this.IsPermRangeEditing(codes.changestype_Paragraph_Content);
    props.editParagraph = this.IsPermRangeEditing(codes.changestype_Paragraph_Properties);
    props.insertObject = this.IsPermRangeEditing(codes.changestype_Paragraph_Content);
    editor?.sync_RangePermPropCallback?.(props);
  },

  // Ranges that are open in a closed document

  /** Whether a command lies wholly within ranges that this person may edit. */
  IsPermRangeEditing(checkType?: number, data?: CheckedData | null, description?: number): boolean {
    // Whom others leave only comments they leave no range either.
    if (this.isCommenting) return false;
    const elements = elementsOf(data);
    if (elements.length)
      return (
        (checkType === codes.changestype_None || this._checkChangesTypeForPermRange(checkType)) &&
        elements.every((element) => this.isWholeElementInPermRange(element))
      );
    return this._checkActionForPermRange(checkType, data) && this._checkPermRangeForCurrentSelection(description);
  },
  _checkActionForPermRange(checkType?: number, data?: CheckedData | null): boolean {
    if (checkType === undefined || (checkType === codes.changestype_None && !data)) return false;
    if (checkType !== codes.changestype_None && !this._checkChangesTypeForPermRange(checkType)) return false;
    return !data || !this._checkChangesTypeForPermRange(data.CheckType);
  },
  _checkChangesTypeForPermRange(checkType?: number): boolean {
    return checkType !== undefined && forRanges.includes(checkType);
  },
  _checkChangesTypeForPermRangeForSelection(checkType?: number): boolean {
    return checkType !== undefined && forText.includes(checkType);
  },

  /** Both ends of the selection lie in one range, and what goes without a selection does so, too. */
  _checkPermRangeForCurrentSelection(description?: number): boolean {
    const [start, end] = this.getSelectedEnds() ?? [];
    if (!start || !end) return false;
    const common = this.permittedAt(start).filter((id) => this.permittedAt(end).includes(id));
    const step = this.IsSelectionUse() ? undefined : textStepOf(description)?.removes;
    const { paragraph, position } = start;
    return common.some((id) => !step || !paragraph.isEdgeOfPermRange(id, position, step > 0));
  },

  /** The places of both ends of the selection, or of the cursor; null where no text is selected. */
  getSelectedEnds(): [Place, Place] | null {
    if (this.drawingsController?.hasDrawings()) return null;
    const selected = this.IsSelectionUse() ? this.getSelectedParagraphs() : [];
    const first = selected[0] ?? this.GetCurrentParagraph(true);
    const last = selected.at(-1) ?? first;
    if (!first || !last) return null;
    const isWhole = selected.length > 0;
    return [
      { paragraph: first, position: isWhole ? first.getSelectedRange()[0] : first.Get_ParaContentPos() },
      { paragraph: last, position: isWhole ? last.getSelectedRange()[1] : last.Get_ParaContentPos() },
    ];
  },

  /** The ranges around a place that this person may edit. */
  permittedAt({ paragraph, position }: Place): string[] {
    return paragraph.GetPermRangesByPos(position).filter((id) => this.isPermitted(id, paragraph));
  },

  isPermitted(id: string, paragraph: Paragraph): boolean {
    const mark = this.findPermission(id);
    if (!mark) return false;
    const { colFirst, colLast } = mark;
    if (colFirst !== undefined) {
      // A range of columns goes from row to row.
      const cell = paragraph.Parent?.GetParent?.() as CTableCell | null | undefined;
      const index = cell?.IsCell?.() ? cell.Index : -1;
      if (index < colFirst || index > (colLast ?? colFirst)) return false;
    }
    return mark.isFor(editor?.DocInfo ?? null);
  },

  /** The mark at which a range begins. Marks never change: those that were found once hold. */
  findPermission(id: string): ParagraphPermStart | null {
    const known = this.permissions.get(id);
    if (known) return known;
    for (const text of this.getAllTexts())
      for (const { Content } of text.GetAllParagraphs({ All: true }, []))
        for (const item of allItems(Content))
          if (item instanceof ParagraphPermStart) this.permissions.set(item.rangeId ?? '', item);
    return this.permissions.get(id) ?? null;
  },

  isWholeElementInPermRange(element: object): boolean {
    const paragraphs = paragraphsOf(element);
    const [first] = paragraphs;
    if (!first) return false;
    // What stands within a paragraph has one place there.
    const own = element === first ? null : first.Get_PosByElement(element as CParagraphContentBase);
    const last = paragraphs.at(-1)!;
    const atEnd = this.permittedAt({ paragraph: last, position: own ?? last.Get_EndPos(false) });
    const atStart = this.permittedAt({ paragraph: first, position: own ?? first.Get_StartPos() });
    return atStart.some((id) => atEnd.includes(id));
  },

  // Forms

  /** Whether a command fills in what is there to be filled in. */
  isFormOpen(checkType?: number, data?: CheckedData | null, description?: number): boolean {
    const elements = elementsOf(data);
    if (elements.length)
      return (
        checkType !== undefined &&
        forForms.includes(checkType) &&
        elements.every((element) => this.isElementOpen(element))
      );
    if (this.isInOpenSection()) return true;
    // Only text is written into forms. What else a command does concerns the paragraph around them, or the document.
    if (checkType === undefined || !forForms.includes(checkType)) return false;
    // Without a name it is the question whether anything could be written.
    if (description !== undefined && !textStepOf(description)?.isFilling) return false;
    // What stands between the parts of a form is no part of them.
    const [inner, ...outer] = this.getControlsAtCursor();
    if (inner && !inner.IsComplexForm() && [inner, ...outer].some((control) => !this.isControlLocked(control)))
      return true;
    return this.isInOldForm();
  },

  /** A control, a field of an older form, or text that may be filled in as a whole. */
  isElementOpen(element: object): boolean {
    if ('GetContentControlPr' in element) return true;
    const { Content = [] } = element as { Content?: readonly { GetFFData?(): object | null }[] };
    if (Array.isArray(Content) && Content.some((item) => item.GetFFData?.())) return true;
    const paragraphs = paragraphsOf(element);
    const isOpen = (paragraph: Paragraph): boolean => {
      const controls = [...controlsAround(paragraph)];
      return (
        (controls.length > 0 && !controls.some((one) => this.isControlLocked(one))) || this.isInOpenSection(paragraph)
      );
    };
    return paragraphs.length > 0 && paragraphs.every(isOpen);
  },

  /** Those that selected drawings hang from, that are selected, or else that with the cursor. */
  getMeantParagraphs(): (Paragraph | null)[] {
    const { drawingsController: drawings } = this;
    // What commands on selected drawings mean follows from what may be changed: that is asked here.
    if (drawings?.hasDrawings())
      return drawings.selectedObjects.map((drawing) => getParaDrawing(drawing)?.Get_ParentParagraph() ?? null);
    const selected = this.IsSelectionUse() ? this.getSelectedParagraphs() : [];
    return selected.length ? selected : [this.GetCurrentParagraph(true)];
  },

  /** The protection leaves the section out; without a paragraph, those of all that is selected. */
  isInOpenSection(paragraph?: Paragraph): boolean {
    const asked = paragraph ? [paragraph] : this.getMeantParagraphs();
    return asked.every((one) =>
      keptOf(this.SectionsInfo.GetSectPrByElement(one)).some(
        ({ item, bytes }) => item === c_oSerProp_secPrType.formProt && bytes[0] === 0,
      ),
    );
  },

  /** The cursor, or both ends of the selection, stand in the text of one field of an old form. */
  isInOldForm(): boolean {
    return this.getCurrentTextField() !== null;
  },
});
