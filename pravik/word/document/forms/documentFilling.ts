import { fieldtype_FORMTEXT } from '../../../common/base/codes/fieldTypes.ts';
import { historydescription_Document_FillForms } from '../../../common/base/codes/historyDescriptions.ts';
import {
  changestype_ContentControl_Properties,
  changestype_Paragraph_Content,
} from '../../../common/base/codes/lockChecks.ts';
import { editor } from '../../../common/base/globals.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import { ParagraphPermEnd, ParagraphPermStart } from '../../annotations/permissionMarks.ts';
import type { CDocumentContentBase } from '../../content/CDocumentContentBase.ts';
import type { CBlockLevelSdt } from '../../controls/CBlockLevelSdt.ts';
import type { CInlineLevelSdt } from '../../controls/CInlineLevelSdt.ts';
import type { ContentControl } from '../../controls/ContentControl.ts';
import type { CComplexField } from '../../fields/CComplexField.ts';
import type { CParagraphContentPos } from '../../paragraph/caret/CParagraphContentPos.ts';
import { allItems } from '../../paragraph/items/itemWalks.ts';
import type { Paragraph } from '../../paragraph/Paragraph.ts';
import type { CDocument } from '../CDocument.ts';
import { controlsAround, controlsIn, isPressed } from './findControl.ts';

/** Something to be filled in: a control, a field of an older form, or a range that is open in a closed document. */
interface FillingPlace {
  readonly thing: ContentControl | CComplexField | ParagraphPermStart;
  readonly paragraph: Paragraph;
  readonly position: CParagraphContentPos;
}

const colons: readonly (number | undefined)[] = [0x3a, 0xff1a];

const isControl = (thing: FillingPlace['thing']): thing is ContentControl => 'GetContentControlPr' in thing;

/** Where somebody who reads comes upon a place: a form in a frame of its own stands where that does. */
function anchorOf({ thing, paragraph, position }: FillingPlace): Pick<FillingPlace, 'paragraph' | 'position'> {
  const frame = isControl(thing) && !thing.IsBlockLevel() ? (thing as CInlineLevelSdt).getFrameDrawing() : null;
  const outer = frame?.Get_ParentParagraph();
  const there = outer?.Get_PosByElement(frame!.Get_Run()!);
  return outer && there ? { paragraph: outer, position: there } : { paragraph, position };
}

/** A range that was opened by hand may begin with the colon of its label, and a blank: what is written comes behind these. */
function placeBehindColon(paragraph: Paragraph, range: ParagraphPermStart): CParagraphContentPos | null {
  const items = [...allItems(paragraph.Content)];
  let found: CParagraphContentPos | null = null;
  for (const item of items.slice(items.indexOf(range) + 1)) {
    if (item instanceof ParagraphPermEnd) return found;
    if (!item.IsRun()) continue;
    for (const [index, element] of item.Content.entries()) {
      const isColon = element.IsText() && colons.includes(element.GetCodePoint());
      if (!element.IsSpace() && (found || !isColon)) return found;
      if (!found && !isColon) continue;
      const isDone = found !== null;
      found = paragraph.Get_PosByElement(item)!;
      found.Add(index + 1);
      if (isDone) return found;
    }
  }
  return found;
}

/** Filling a document in: from one place to the next, in the order of reading. */
export const documentFilling = methodsOf<CDocument>()({
  /** Whoever may change more can still choose to fill in only. */
  setFilling(isFilling: boolean): void {
    if (isFilling !== this.isFilling) {
      this.isFilling = isFilling;
      this.UpdateInterface();
      this.Redraw(-1, -1);
    }
    this.tellFilled();
  },

  /** Whoever fills in the document sees whether it can be sent. */
  tellFilled(): void {
    if (this.IsFillingFormMode()) editor?.sync_OnAllRequiredFormsFilled?.(this.FormsManager.IsAllRequiredFormsFilled());
  },

  /** All places in reading order. What lies around others leads to those. */
  getFillingPlaces(): FillingPlace[] {
    const isClosed = this.IsViewModeInEditor();
    const texts = this.getAllTexts() as unknown as CDocumentContentBase[];
    return texts.flatMap((text) =>
      text.GetAllParagraphs({ All: true }, []).flatMap((paragraph) => this.placesIn(paragraph, isClosed)),
    );
  },

  hasFillingPlaces(): boolean {
    const isClosed = this.IsViewModeInEditor();
    const texts = this.getAllTexts() as unknown as CDocumentContentBase[];
    return texts.some((text) =>
      text.GetAllParagraphs({ All: true }, []).some((paragraph) => this.placesIn(paragraph, isClosed).length > 0),
    );
  },

  placesIn(paragraph: Paragraph, isClosed: boolean): FillingPlace[] {
    const places: FillingPlace[] = [];
    const add = (thing: FillingPlace['thing'], position: CParagraphContentPos | null): void => {
      if (position) places.push({ thing, paragraph, position });
    };
    const [block] = controlsAround(paragraph);
    const isFirst = (block as CBlockLevelSdt | undefined)?.GetFirstParagraph() === paragraph;
    if (isFirst && this.isOpenControl(block!)) add(block, paragraph.Get_StartPos());
    const controls = [...controlsIn(paragraph.Content)];
    for (const control of controls) {
      const [inner] = controlsIn(control.Content);
      if (!inner && this.isOpenControl(control)) add(control, paragraph.Get_PosByElement(control));
    }
    for (const field of paragraph.GetAllFields()) {
      const run = field.GetBeginChar()?.GetRun();
      if (run?.Paragraph === paragraph && (field.isPressed() || field.CheckType(fieldtype_FORMTEXT)))
        add(field, paragraph.Get_PosByElement(run));
    }
    if (isClosed)
      for (const range of this.emptyRangesIn(paragraph, places)) add(range, paragraph.Get_PosByElement(range));
    return places.sort((first, second) => first.position.Compare(second.position));
  },

  /** The ranges that are open in a paragraph, but for those around something that is a place itself. */
  emptyRangesIn(paragraph: Paragraph, places: readonly FillingPlace[]): ParagraphPermStart[] {
    const found: ParagraphPermStart[] = [];
    const items = [...allItems(paragraph.Content)];
    for (const mark of items) {
      if (!(mark instanceof ParagraphPermStart)) continue;
      const other = items.find((one) => one instanceof ParagraphPermEnd && one.rangeId === mark.rangeId);
      const start = paragraph.Get_PosByElement(mark)!;
      const end = other ? paragraph.Get_PosByElement(other)! : null;
      const isInside = ({ position }: FillingPlace): boolean =>
        position.Compare(start) > 0 && (!end || position.Compare(end) < 0);
      if (mark.isFor(editor?.DocInfo ?? null) && !places.some(isInside)) found.push(mark);
    }
    return found;
  },

  isOpenControl(control: ContentControl): boolean {
    if (control.holdsMadeText() || (control.IsForm() && !control.CheckVelformUserMaster())) return false;
    const isPlain = !control.IsBlockLevel() || control.IsContentControlText() || control.GetSpecificType() !== 0;
    // One around any text may hold a whole chapter: it is a place to fill in as long as it asks for that.
    return (isPlain || control.IsPlaceHolder()) && !this.isControlLocked(control);
  },

  /** Leads to the next place, or to the one before; behind the last one comes the first. */
  MoveToFillingForm(isNext = true): boolean {
    const places = this.getFillingPlaces();
    if (places.length === 0) return false;
    const current = this.getCurrentFillingPlace(places);
    const step = isNext ? 1 : -1;
    const index = current.isWithin ? current.index + step : isNext ? current.index : current.index - 1;
    this.enterFillingPlace(places.at(index % places.length)!);
    return true;
  },

  /** The field that somebody is writing in: whether it holds the cursor, and a way to its ends. */
  getWrittenField(): { holds(): boolean; goTo(isEnd: boolean): void } | null {
    const isInRange = this.IsViewModeInEditor() && this.IsPermRangeEditing(changestype_Paragraph_Content);
    if (!this.IsFillingFormMode() && !isInRange) return null;
    const field = this.getCurrentTextField();
    if (field)
      return {
        holds: () => this.getCurrentTextField() === field,
        goTo: (isEnd) => field.MoveCursorToChar(isEnd ? field.GetEndChar() : field.GetSeparateChar(), !isEnd),
      };
    const inner = this.getCurrentControl();
    const control = inner?.IsForm() ? ((inner as CInlineLevelSdt).GetMainForm() ?? inner) : inner;
    if (!inner || !control || inner.IsCheckBox() || inner.IsPicture() || !this.isOpenControl(inner)) return null;
    return {
      holds: () => this.getControlsAtCursor().includes(control),
      goTo: (isEnd) => control.MoveCursorToContentControl(!isEnd),
    };
  },

  /** Keys for the cursor stay in the field that is being filled in: clicks and the tab key lead out of it. */
  moveWithinField(isForward: boolean, isExtending: boolean, move: () => void): void {
    const field = this.getWrittenField();
    if (!field) {
      move();
      return;
    }
    const content = this.getTargetContent();
    const start = content.GetContentPosition(content.IsSelectionUse(), true);
    move();
    if (field.holds()) return;
    field.goTo(isForward);
    if (isExtending) content.SetSelectionByContentPositions(start, content.GetContentPosition());
    this.afterMove(true);
  },

  /**
   * While a document is filled in, a field of one line is done with Enter, and the next one follows. The last one is
   * where people type on: what they typed first must not be replaced by that.
   */
  leaveLine(): boolean {
    if (!this.isInLineField()) return false;
    const places = this.getFillingPlaces();
    const { index, isWithin } = this.getCurrentFillingPlace(places);
    return (isWithin && index === places.length - 1) || this.MoveToFillingForm();
  },
  isInWrittenField(): boolean {
    const control = this.getCurrentControl();
    return control ? !isPressed(control) : this.getCurrentFormField() === null;
  },
  isInLineField(): boolean {
    if (this.CanEdit()) return false;
    const control = this.getCurrentControl();
    return control ? !control.hasLines() : this.getCurrentFormField() !== null;
  },

  /** The place with the cursor, or else the next one behind it. */
  getCurrentFillingPlace(places: readonly FillingPlace[]): { index: number; isWithin: boolean } {
    const paragraph = this.GetCurrentParagraph(true);
    const position = this.getSelectedEnds()?.[0].position ?? paragraph?.Get_ParaContentPos();
    const controls = this.getControlsAtCursor();
    const fields = this.getFieldsAtCursor().map(({ ComplexField }) => ComplexField);
    const ranges = position ? paragraph!.GetPermRangesByPos(position) : [];
    const within = places.findIndex(({ thing }) =>
      isControl(thing)
        ? controls.includes(thing)
        : thing instanceof ParagraphPermStart
          ? ranges.includes(thing.rangeId ?? '')
          : fields.includes(thing),
    );
    if (within >= 0) return { index: within, isWithin: true };
    const texts = this.getAllTexts() as unknown as CDocumentContentBase[];
    const order = new Map(
      texts.flatMap((text) => text.GetAllParagraphs({ All: true }, [])).map((one, index) => [one, index]),
    );
    const own = (paragraph && order.get(paragraph)) ?? -1;
    const next = places.findIndex((place) => {
      const anchor = anchorOf(place);
      const at = order.get(anchor.paragraph)!;
      return at > own || (at === own && anchor.position.Compare(position!) >= 0);
    });
    return { index: next < 0 ? places.length : next, isWithin: false };
  },

  enterFillingPlace({ thing, paragraph, position }: FillingPlace): void {
    this.leaveDrawings();
    this.RemoveSelection();
    if (isControl(thing)) {
      if (thing.IsCheckBox()) thing.MoveCursorToContentControl(true);
      else thing.SelectContentControl();
    } else if (thing instanceof ParagraphPermStart) {
      paragraph.Set_ParaContentPos(placeBehindColon(paragraph, thing) ?? paragraph.CorrectPosToPermRanges(position));
      paragraph.Document_SetThisElementCurrent(false);
    } else if (thing.isPressed()) thing.MoveCursorToChar(thing.GetSeparateChar() ?? thing.GetBeginChar(), true);
    else this.enterTextField(thing);
    this.afterMove(true);
    this.showFillingPlace(thing);
  },

  /** Who is to fill in a field sees all of it, and not just its end with the cursor. */
  showFillingPlace(thing: FillingPlace['thing']): void {
    const bounds = this.GetSelectionBounds();
    const control = isControl(thing) ? thing.GetBoundingRect() : null;
    const [first, last] = control ? [control, control] : [bounds?.Start, bounds?.End];
    if (!first || last?.Page !== first.Page || control?.Invalid) return;
    const pointOf = (x: number, y: number): { X: number; Y: number } => {
      const { Transform: matrix } = first;
      return matrix ? { X: matrix.TransformPointX(x, y), Y: matrix.TransformPointY(x, y) } : { X: x, Y: y };
    };
    const corners = [pointOf(first.X, first.Y), pointOf(last.X + last.W, last.Y + last.H)] as const;
    this.DrawingDocument?.m_oWordControl.showCorners(first.Page, ...corners);
  },

  /** Empties all controls and fields that are there to be filled in, as one step to undo. */
  clearFilling(): boolean {
    const things = this.getFillingPlaces().map(({ thing }) => thing);
    const controls = things.filter(isControl);
    const fields = things.flatMap((thing) => (isControl(thing) || thing instanceof ParagraphPermStart ? [] : [thing]));
    return this.emptyFields(controls, fields);
  },
  emptyFields(controls: readonly ContentControl[], fields: readonly CComplexField[]): boolean {
    const clear = (): void => {
      for (const control of controls) control.ClearContentControlExt();
      for (const field of fields) this.clearFormField(field);
    };
    return this.edit(historydescription_Document_FillForms, clear, undefined, {
      changeType: changestype_ContentControl_Properties,
      elements: [...controls, ...fields.flatMap((field) => this.elementsOfField(field))],
    });
  },
});
