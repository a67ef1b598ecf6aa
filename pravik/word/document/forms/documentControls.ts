import { c_oKweContentControlSpecificType as Kind } from '../../../common/base/codes/binary/documentControls.ts';
import * as steps from '../../../common/base/codes/historyDescriptions.ts';
import {
  changestype_ContentControl_Add,
  changestype_ContentControl_Properties,
  changestype_ContentControl_Remove,
} from '../../../common/base/codes/lockChecks.ts';
import { reviewtype_Remove } from '../../../common/base/codes/textFormatting.ts';
import { editor, g_oTableId } from '../../../common/base/globals.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import { getParaDrawing } from '../../../common/format/shape/getParaDrawing.ts';
import type { TextStepCode } from '../../../common/history/textSteps.ts';
import { g_oLcidIdToNameMap } from '../../../common/numbers/cultureTable.ts';
import type { CGraphicObjectBase } from '../../../common/shapes/objects/CGraphicObjectBase.ts';
import type { EditorKeyEvent } from '../../../common/view/input/types.ts';
import type { CMouseEventHandler } from '../../../common/view/pointer/mouse.ts';
import type { ViewBox } from '../../../common/view/touch/types.ts';
import type { CDocumentContentBase } from '../../content/CDocumentContentBase.ts';
import { withoutReachedEnd } from '../../content/reachedEnd.ts';
import type { CBlockLevelSdt } from '../../controls/CBlockLevelSdt.ts';
import type { CContentControlPr } from '../../controls/CContentControlPr.ts';
import type { CellControl } from '../../controls/CellControl.ts';
import type { CInlineLevelSdt } from '../../controls/CInlineLevelSdt.ts';
import type { ContentControl } from '../../controls/ContentControl.ts';
import { nameOfCalendar } from '../../controls/calendarDays.ts';
import { shownTime } from '../../controls/controlDates.ts';
import type { ControlRect } from '../../controls/inlineSdtPlaces.ts';
import { type ControlKind, makeControl } from '../../controls/makeControl.ts';
import { type NewPicture, putPicture } from '../../controls/pictureContent.ts';
import type { SurroundingControl } from '../../controls/SurroundingControl.ts';
import type { CComplexField } from '../../fields/CComplexField.ts';
import type { NearPosition } from '../../paragraph/caret/nearPosition.ts';
import type { Paragraph } from '../../paragraph/Paragraph.ts';
import type { CRevisionsChange } from '../../review/CRevisionsChange.ts';
import { CSelectedContent } from '../../transfer/CSelectedContent.ts';
import { CSelectedElement } from '../../transfer/CSelectedElement.ts';
import { isInSelectedCell } from '../../transfer/specialPlaces.ts';
import type { CDocument } from '../CDocument.ts';
import {
  controlsAround,
  controlsIn,
  isChangeKept,
  isLookKept,
  isPressed,
  isRunKept,
  outerControls,
} from './findControl.ts';

const Key = { Enter: 13, Space: 32, Left: 37, Up: 38, Right: 39, Down: 40 } as const;

/** A press on a control that moves less is one on the control, not the start of a selection; in millimetres. */
const steady = 1.5;

/** What a press on a control, or a key in it, asks the interface for. */
export interface ControlRequest {
  /** The control and its kind, of `c_oKweContentControlSpecificType`. */
  readonly obj: ContentControl;
  readonly type: number;
  /** The button in its header; for a press on the control itself that of its kind. */
  readonly button: number | string;
  readonly isForm: boolean;
  readonly pr: CContentControlPr | null;
  readonly isByKey: boolean;
  /** Of the date, or else of the text in the control. */
  readonly language: string;
  /** That of a date, if it is not the usual one, by its name among those that browsers know. */
  readonly calendar: string | undefined;
  /** How much of a time a date says. */
  readonly time: 'minutes' | 'seconds' | undefined;
}

const isField = (control: ContentControl | CComplexField): control is CComplexField => 'GetBeginChar' in control;

/** Whether a control, or one around it, keeps what it holds from being changed. Its kind does not matter. */
function isLocked(control: ContentControl): boolean {
  control.SkipSpecialContentControlLock(true);
  const isOpen = control.CanBeEdited();
  control.SkipSpecialContentControlLock(false);
  return !isOpen;
}

/** Where people see a control; one that is not seen comes last. */
function placeOf(control: ContentControl): { page: number; x: number; y: number } {
  const { X, Y, Page, Transform, Invalid } = control.GetBoundingRect();
  const [x, y] = Transform ? [Transform.TransformPointX(X, Y), Transform.TransformPointY(X, Y)] : [X, Y];
  return { page: Invalid ? Number.POSITIVE_INFINITY : Page, x, y };
}

/** What was pressed, and where its menu opens; by itself the control, and beside it. */
interface Asked {
  readonly button?: number | string;
  readonly place?: { readonly x: number; readonly y: number };
  readonly isByKey?: boolean;
}

/** Controls under the hand: by the pointer, by keys and by commands. Each change is one step to undo. */
export const documentControls = methodsOf<CDocument>()({
  // Which ones

  /** The control with an id, as long as it stands in the document. */
  getControl(id: string): ContentControl | null {
    const found = g_oTableId.Get_ById<ContentControl>(id);
    return found && 'GetContentControlPr' in found && found.IsInDocument() ? found : null;
  },

  /** The controls that hold the cursor, or both ends of the selection: the innermost comes first. */
  getControlsAtCursor(): ContentControl[] {
    if (this.IsSelectionUse()) {
      const first = this.GetCurrentParagraph(false, null, { FirstInSelection: true });
      const last = this.GetCurrentParagraph(false, null, { LastInSelection: true });
      if (first && last && first !== last) {
        const atEnd = new Set(controlsAround(last));
        return [...controlsAround(first)].filter((control) => atEnd.has(control));
      }
    }
    const paragraph = this.GetCurrentParagraph(true);
    if (!paragraph) return [];
    const inline = paragraph.itemsAroundSelection().filter((item) => 'GetContentControlPr' in item);
    return [...(inline as unknown as CInlineLevelSdt[]), ...controlsAround(paragraph)];
  },

  /** The control that keys at the cursor are meant for; with a picture selected, that around the picture. */
  getCurrentControl(): ContentControl | null {
    return this.getControlsAtCursor()[0] ?? null;
  },

  /** The whole selection lies in a control that another one holds. */
  isInControlWithin(outer: object): boolean {
    const current = this.getCurrentControl();
    return current !== null && current !== outer;
  },

  /** What is selected lies in cells or blocks whose control keeps them as they are. Other controls see to that themselves. */
  isSurroundingLocked(): boolean {
    const paragraphs = this.IsSelectionUse() ? this.getSelectedParagraphs() : [this.GetCurrentParagraph(true)];
    const isLocked = (control: ContentControl): boolean =>
      'members' in control && !control.CanBeEdited() && !(control.isGroup() && this.isInControlWithin(control));
    return paragraphs.some((paragraph) => paragraph !== null && [...controlsAround(paragraph)].some(isLocked));
  },

  /** Nothing can be dropped at a place whose text a control keeps as it is. */
  isPlaceLocked({ Paragraph: paragraph, ContentPos }: NearPosition): boolean {
    const inline = paragraph.GetClassesByPos(ContentPos).filter((item) => 'GetContentControlPr' in item);
    const isClosed = (control: ContentControl): boolean =>
      control.IsCheckBox() || control.IsDropDownList() || isLocked(control);
    return [...(inline.reverse() as unknown as CInlineLevelSdt[]), ...controlsAround(paragraph)].some(
      (control, depth) => isClosed(control) && !(depth > 0 && control.isGroup()),
    );
  },

  /** A lock keeps the text around the selection as it is, its look included. */
  isTextLocked(): boolean {
    return this.getControlsAtCursor().some((control, depth) => control.isLookKept(depth > 0));
  },

  /** A lock keeps the letter before the cursor (-1) or behind it (1), or one at an end of the selected text. */
  isEdgeLocked(direction = 0): boolean {
    const paragraph = this.GetCurrentParagraph(true);
    if (!paragraph || !(direction || paragraph.Selection.Use)) return false;
    const cursor = paragraph.Get_ParaContentPos();
    const parts = paragraph.Selection.Use
      ? paragraph.getSelectedParts()
      : direction < 0
        ? paragraph.partsBetween(paragraph.Get_StartPos(), cursor).slice(-1)
        : paragraph.partsBetween(cursor, paragraph.Get_EndPos(false)).slice(0, 1);
    return [parts[0], parts.at(-1)].some((part) => part !== undefined && isRunKept(part.run));
  },

  /** A lock keeps the text that drawings stand in as it is, and them with it. */
  areDrawingsLocked(drawings: readonly CGraphicObjectBase[]): boolean {
    const runs = drawings.map((drawing) => getParaDrawing(drawing)?.Get_Run());
    return runs.some((run) => run && isRunKept(run));
  },

  /** A lock keeps one of the changes open; people hear why nothing happens. */
  areChangesLocked(changes: readonly CRevisionsChange[]): boolean {
    const isLocked = changes.some(isChangeKept);
    if (isLocked) this.tellLocked();
    return isLocked;
  },

  /** The selected paragraphs without those whose look a lock keeps. */
  getFormattedParagraphs(): Paragraph[] {
    return withoutReachedEnd(this.getSelectedParagraphs()).filter((paragraph) => !isLookKept(paragraph));
  },

  /** The selected paragraphs that a step changes. What is typed over cells replaces the text of the first one alone. */
  getReachedParagraphs(isTyping: boolean): readonly Paragraph[] {
    const paragraphs = withoutReachedEnd(this.getSelectedParagraphs());
    const table = isTyping ? this.onTarget('getCurrentTable') : null;
    if (!table?.IsCellSelection()) return paragraphs;
    const typed = new Set(table.textCells()[0]?.Content.GetAllParagraphs({ All: true }));
    return paragraphs.filter((paragraph) => typed.has(paragraph));
  },

  /** The controls that a selection reaches from outside. */
  getReachedControls(isTyping = false): ContentControl[] {
    if (!this.IsSelectionUse()) return [];
    const around = new Set(this.getControlsAtCursor());
    const isOutside = (control: ContentControl): boolean => !around.has(control);
    // A selection that begins or ends at its edge, inside, holds nothing of a control.
    const isHeld = (control: CInlineLevelSdt): boolean =>
      isOutside(control) && control.IsSelectionUse() && (control.IsEmpty() || !control.IsSelectionEmpty());
    const reached = this.getReachedParagraphs(isTyping).flatMap((paragraph): ContentControl[] => {
      const inline = [...controlsIn(paragraph.Content)];
      const held = isInSelectedCell(paragraph) ? inline : inline.filter(isHeld);
      return [...[...controlsAround(paragraph)].filter(isOutside), ...held];
    });
    return [...new Set(reached)];
  },

  /** The selection holds a control that can't be deleted. Whoever fills in deletes none. */
  isControlKept(isTyping = false): boolean {
    return !this.IsFillingFormMode() && this.getReachedControls(isTyping).some((control) => !control.CanBeDeleted());
  },

  /** The controls around the cursor whose text hears nothing of typing. */
  getSurroundingControls(): SurroundingControl[] {
    const paragraph = this.GetCurrentParagraph(true);
    return paragraph ? [...controlsAround(paragraph)].filter((one): one is SurroundingControl => 'members' in one) : [];
  },

  isControlLocked(control: ContentControl): boolean {
    return isLocked(control) || [...outerControls(control)].some((one) => !one.isGroup() && isLocked(one));
  },

  /** A locked control keeps those in it as they are. A group leaves them to who makes the form. */
  isControlHeld(control: ContentControl): boolean {
    const isHeld = [...outerControls(control)].some((one) => one.isLookKept(true));
    if (isHeld) this.tellLocked();
    return isHeld;
  },

  // Commands

  /** Changes what a control holds, unless its lock or the state of the document forbids that. */
  fillControl(
    control: ContentControl | null,
    fill: (control: ContentControl) => void,
    description: TextStepCode = steps.historydescription_Document_ChangeContentControl,
  ): boolean {
    if (!control || this.isControlLocked(control)) return false;
    const change = (): void => {
      control.editWhole(() => fill(control));
      if (control.IsInDocument()) control.MoveCursorToContentControl(control.IsCheckBox());
    };
    return this.edit(description, change, undefined, {
      changeType: changestype_ContentControl_Properties,
      elements: [control],
    });
  },

  toggleControl(control: ContentControl | null): boolean {
    return control?.IsCheckBox() === true && this.fillControl(control, (one) => one.ToggleCheckBox());
  },

  /** Chooses an item by its value; none empties the control. */
  chooseListItem(control: ContentControl | null, value: string | null): boolean {
    const choices = control?.GetComboBoxPr() ?? control?.GetDropDownListPr();
    if (!choices || (value && choices.GetTextByValue(value) === null)) return false;
    return this.fillControl(control, (one) => (value ? one.SelectListItem(value) : one.ClearContentControlExt()));
  },

  /** Sets a date; none empties the control. */
  setControlDate(control: ContentControl | null, date: Date | string | null): boolean {
    const settings = control?.GetDatePickerPr()?.Copy();
    if (!settings) return false;
    settings.SetFullDate(date);
    if (date !== null && !settings.GetFullDate()) return false;
    return this.fillControl(control, (one) => {
      if (date === null) {
        one.SetDatePickerPr(settings);
        one.ClearContentControlExt();
      } else one.ApplyDatePickerPr(settings);
    });
  },

  /** A picture takes the place of the old one, as large as fits there. */
  setControlPicture(control: ContentControl | null, picture: NewPicture): boolean {
    return control?.IsPicture() === true && this.fillControl(control, (one) => putPicture(one, picture));
  },

  setControlText(control: ContentControl | null, text: string): boolean {
    const isBox = control?.IsCheckBox() || control?.IsLabeledCheckBox();
    const isText = control && !isBox && !control.IsPicture() && !control.IsDropDownList();
    if (!isText || ('cells' in control && (control as CellControl).cells.length > 1)) return false;
    const fill = (one: ContentControl): void => {
      one.followWrittenDay();
      if (text) one.SetInnerText(text);
      else one.ClearContentControlExt();
    };
    return this.fillControl(control, fill, steps.historydescription_Document_SetContentControlText);
  },

  applyControlPr(control: ContentControl | null, settings: CContentControlPr): boolean {
    if (!control || this.isControlHeld(control)) return false;
    const change = (): void => control.editWhole(() => settings.SetToContentControl(control), false);
    return this.edit(steps.historydescription_Document_ChangeContentControl, change, undefined, {
      changeType: changestype_ContentControl_Properties,
      elements: [control],
    });
  },

  /** The texts of slides, charts and diagrams have no controls, nor have equations, and plain ones hold no others. */
  takesControls(): boolean {
    const isText = this.getControlsAtCursor().some((control) => control.isPlain() && !control.IsForm());
    return !isText && !this.GetCurrentMath() && this.GetCurrentParagraph(true)?.bFromDocument !== false;
  },

  /** Makes a control of what is selected, or an empty one at the cursor. */
  addControl(kind: ControlKind): ContentControl | null {
    let made: ContentControl | null = null;
    if (!this.takesControls()) return null;
    const add = (): void => {
      made = makeControl(this.getTargetContent(), kind);
      if (made?.IsPlaceHolder()) made.SelectContentControl();
    };
    this.edit(steps.historydescription_Document_AddContentControl, add, undefined, {
      changeType: changestype_ContentControl_Add,
    });
    return made;
  },

  /** Takes a control away. What it holds stays, unless that goes too. */
  removeControl(control: ContentControl | null, isWithContent = false): boolean {
    if (!control?.CanBeDeleted() || (isWithContent && this.isControlLocked(control)) || this.isControlHeld(control))
      return false;
    const isEmptied = isWithContent || control.IsPlaceHolder();
    const remove = (): void => {
      if (isEmptied) control.removeWithContent();
      else control.RemoveContentControlWrapper();
    };
    return this.edit(steps.historydescription_Document_RemoveContentControl, remove, undefined, {
      changeType: changestype_ContentControl_Remove,
      elements: [control],
    });
  },

  /** A control was dragged by its handle. */
  OnContentControlTrackEnd(id: string, place: NearPosition, isCopied = false): void {
    const control = this.getControl(id);
    const { Paragraph: paragraph, ContentPos } = place;
    const around: object[] = [...paragraph.GetClassesByPos(ContentPos), ...controlsAround(paragraph)];
    // Cells stay in their table.
    if (!control || 'members' in control || around.includes(control) || (!isCopied && !control.CanBeDeleted())) return;
    if (!isCopied && this.isControlHeld(control)) return;
    const moved = control as CBlockLevelSdt | CInlineLevelSdt;
    const isMarked =
      !isCopied &&
      this.IsTrackRevisions() &&
      moved.CheckRunContent((run) => run.Content.length > 0 && !run.CanDeleteInReviewMode());
    const selected = this.takeControl(moved, isCopied || isMarked);
    if (!selected.CanInsert(place) || this.isPlaceLocked(place)) return;
    this.edit(steps.historydescription_Document_MoveContentControl, () => {
      selected.copyNotes(this);
      selected.Insert(place);
      if (isMarked)
        moved.CheckRunContent((run) => {
          run.SetReviewType(reviewtype_Remove, true);
          return false;
        });
      else if (!isCopied) control.removeWithContent();
    });
  },

  /** A control on its way to another place. */
  takeControl(control: CBlockLevelSdt | CInlineLevelSdt, isCopied: boolean): CSelectedContent {
    const selected = new CSelectedContent();
    const copy = control.Copy(undefined, { CopyReviewPr: !this.IsTrackRevisions() });
    if (!isCopied) copy.Pr.Id = control.Pr.Id;
    const paragraph = control.IsBlockLevel() ? null : this.createParagraph();
    paragraph?.AddToContent(0, copy as CInlineLevelSdt);
    selected.Add(new CSelectedElement(paragraph ?? (copy as CBlockLevelSdt), !paragraph));
    selected.EndCollect(this);
    selected.IsNew = true;
    return selected;
  },

  // The pointer

  /** Notes a press on a control that answers one. It also sets the cursor, as any press does. */
  pressControl(event: CMouseEventHandler, x: number, y: number, page: number): void {
    if (editor?.isViewMode || event.ShiftKey || event.CtrlKey || event.isLongPress) return;
    const control = this.findPressedAt(x, y, page);
    if (control) this.press.control = { control, x, y };
  },
  findPressedAt(x: number, y: number, page: number): ContentControl | CComplexField | null {
    const control = this.findControlAt(x, y, page)?.control;
    return control && isPressed(control) ? control : this.findFormFieldAt(x, y, page);
  },

  isAtPrompt(): boolean {
    return this.getCurrentControl()?.IsPlaceHolder() === true || this.isAtEmptyField();
  },

  /** A tap is for the control at a place, even where that is selected, and for an empty cell among such, as in new rows. */
  takesTap(x: number, y: number, page: number): boolean {
    if (editor?.isViewMode) return false;
    const paragraph = this.Get_NearestPos(page, x, y)?.Paragraph;
    const isInEmptyCell = paragraph?.IsEmpty() === true && paragraph.IsTableCellContent();
    if (isInEmptyCell && this.getSelectedParagraphs().every((one) => one.IsEmpty())) return true;
    const control = this.findPressedAt(x, y, page);
    // A picture that is there already can be selected, and moved then.
    return control !== null && (isField(control) || !control.IsPicture() || control.IsPlaceHolder());
  },

  /** The button has gone up, or the finger: the control under it does what it is there for. */
  releaseControl(x: number, y: number): boolean {
    const { press } = this;
    const { control: pressed } = press;
    press.control = null;
    if (!pressed || Math.hypot(x - pressed.x, y - pressed.y) > steady) return false;
    const { control } = pressed;
    press.isAnswered = isField(control) ? this.useFormField(control) : this.useControl(control);
    return press.isAnswered;
  },

  /** A finger has come down beside a choice that waits to be made, and so has the cursor gone into it. */
  useControlBeside({ isFinger, isLongPress }: CMouseEventHandler): boolean {
    const control = isFinger && !isLongPress && !editor?.isViewMode ? this.getCurrentControl() : null;
    if (!control?.IsPlaceHolder() || !isPressed(control) || control.IsPicture()) return false;
    this.press.isAnswered = this.useControl(control);
    return this.press.isAnswered;
  },

  /** Does what a control is there for: a box is checked, the others ask for a choice. A locked one does nothing. */
  useControl(given: ContentControl, isByKey = false): boolean {
    const control = given.GetInnerCheckBox() ?? given;
    if (control.IsCheckBox()) {
      if (!this.toggleControl(control)) this.goToControl(control);
      return true;
    }
    if (!isPressed(control)) return false;
    // Who presses in the middle of a date may go on to write there.
    if (control.IsPlaceHolder() || this.getCurrentControl() !== control) this.goToControl(control);
    if (!this.isControlLocked(control) && this.canEnterText()) this.askForChoice(control, { isByKey });
    return true;
  },

  goToControl(control: ContentControl): void {
    // A selected picture stays selected.
    if (control.IsPicture()) return;
    this.RemoveSelection();
    control.MoveCursorToContentControl(control.IsPlaceHolder());
    this.UpdateSelection();
    this.UpdateInterface();
  },

  /** The interface offers the choices of a control, beside where it stands in the window. */
  askForChoice(
    control: ContentControl,
    { button = control.GetSpecificType(), place, isByKey = false }: Asked = {},
  ): void {
    const rect = control.GetBoundingRect();
    const box = this.boxInWindow(place ? { ...rect, X: place.x, Y: place.y, W: 0, H: 0 } : rect);
    if (!box) return;
    const date = control.GetDatePickerPr()?.getLook();
    const request: ControlRequest = {
      obj: control,
      type: control.GetSpecificType(),
      button,
      isForm: control.IsForm(),
      pr: control.GetContentControlPr(),
      isByKey,
      language: g_oLcidIdToNameMap[date?.language ?? -1] ?? '',
      calendar: date && nameOfCalendar(date.calendar),
      time: date && shownTime(date.format),
    };
    editor?.sendEvent('kwe_onShowContentControlsActions', request, box.left, box.bottom, box);
  },

  /** Where something on a page lies in the window. */
  boxInWindow({ X, Y, W, H, Page, Transform }: ControlRect): ViewBox | null {
    const view = this.DrawingDocument;
    if (!view || Page < 0) return null;
    const corners = [
      [X, Y],
      [X + W, Y],
      [X, Y + H],
      [X + W, Y + H],
    ].map(([x, y]) => view.ConvertCoordsToCursorWR(x!, y!, Page, Transform));
    const xs = corners.map((corner) => corner.X);
    const ys = corners.map((corner) => corner.Y);
    return { left: Math.min(...xs), top: Math.min(...ys), right: Math.max(...xs), bottom: Math.max(...ys) };
  },

  // Keys

  /** Keys that mean the control with the cursor rather than the text. */
  keyOnControl(event: EditorKeyEvent): boolean {
    const { keyCode, altKey, ctrlKey, metaKey, shiftKey } = event;
    const isPlain = !altKey && !ctrlKey && !metaKey && !shiftKey;
    // Who fills in a list has no line below to go to.
    const isForList = keyCode === Key.Down && isPlain && this.IsFillingFormMode() && this.isInOpenList();
    const isAsking =
      isForList || (altKey && keyCode === Key.Down) || (isPlain && (keyCode === Key.Enter || keyCode === Key.Space));
    const isArrow = isPlain && !isForList && keyCode >= Key.Left && keyCode <= Key.Down;
    if (!isAsking && !isArrow) return false;
    if (editor?.isViewMode) return false;
    const field = isArrow ? null : this.getCurrentFormField();
    if (field && field.isCheckBox() === (keyCode === Key.Space)) return this.useFormField(field, true);
    const control = this.getCurrentControl();
    if (!control || control.isClosedForm()) return false;
    if (isArrow) {
      const isNext = keyCode === Key.Right || keyCode === Key.Down;
      return control.IsRadioButton() && this.MoveToNextRadioButton(isNext);
    }
    const isMeant =
      keyCode === Key.Space
        ? control.IsCheckBox()
        : keyCode === Key.Enter
          ? control.IsPicture()
          : control.GetSpecificType() !== Kind.None && !control.IsCheckBox();
    return isMeant && this.useControl(control, true);
  },

  /** Keyboards on the screen type a space and tell of no key: in a box that is there to be filled in, it means the same. */
  CheckEnterSpaceAction(): boolean {
    if (!this.IsFillingFormMode()) return false;
    const field = this.getCurrentFormField();
    if (field?.isCheckBox()) return this.useFormField(field, true);
    const control = this.getCurrentControl();
    return control?.IsCheckBox() === true && this.useControl(control, true);
  },

  /** The cursor is in a list that takes only what it offers, and isn't locked. */
  isInOpenList(): boolean {
    const field = this.getCurrentFormField();
    if (field) return field.isPressed() && !field.isCheckBox();
    const control = this.getCurrentControl();
    return control?.IsDropDownList() === true && !this.isControlLocked(control);
  },

  /** Goes through the buttons of a group as they stand on the pages, and chooses the next one. */
  MoveToNextRadioButton(isNext = true): boolean {
    const current = this.getCurrentControl();
    const key = current?.GetCheckBoxPr()?.GetGroupKey();
    if (!current || key === undefined) return false;
    const group = this.getAllTexts()
      .flatMap((text) => (text as CDocumentContentBase).GetAllContentControls())
      .filter((one) => one.GetCheckBoxPr()?.GetGroupKey() === key)
      .map((one) => ({ one, ...placeOf(one) }))
      .sort((a, b) => a.page - b.page || a.y - b.y || a.x - b.x)
      .map(({ one }) => one);
    const next = group.at((group.indexOf(current) + (isNext ? 1 : -1)) % group.length);
    if (!next || next === current) return false;
    if (!next.IsCheckBoxChecked()) this.toggleControl(next);
    this.goToControl(next);
    return true;
  },
});
