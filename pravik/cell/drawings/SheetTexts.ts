import { KweBrowser } from '../../common/base/browser.ts';
import {
  historydescription_Document_AddLetter,
  historydescription_Document_BackSpaceButton,
  historydescription_Document_CompositeInput,
  historydescription_Document_CompositeInputReplace,
  historydescription_Document_DeleteButton,
  historydescription_Document_EnterButton,
} from '../../common/base/codes/historyDescriptions.ts';
import { historyitem_Worksheet_ChangeBelongings } from '../../common/base/codes/spreadsheetHistoryItems.ts';
import { editor } from '../../common/base/globals.ts';
import { addMethods, type MethodsBeyond, methodsOf } from '../../common/base/methods.ts';
import type { CTheme } from '../../common/format/theme/CTheme.ts';
import type { SheetDrawingsController } from '../../common/interaction/sheet/SheetDrawingsController.ts';
import { toFrame } from '../../common/shapes/objects/objectBounds.ts';
import { drawingOfText } from '../../common/shapes/objects/text/drawingTexts.ts';
import type { CDocumentContentBase } from '../../word/content/CDocumentContentBase.ts';
import { CDocument } from '../../word/document/CDocument.ts';
import type { SelectionState } from '../../word/document/documentActions.ts';
import { docpostype_Content, docpostype_DrawingObjects } from '../../word/document/elementTypes.ts';
import { DocumentPage } from '../../word/document/layout/DocumentPage.ts';
import { lettersOf, type TypedText } from '../../word/forms/typedText.ts';
import { Caret } from '../../word/view/Caret.ts';
import {
  type HistoryPoint,
  type HistorySelection,
  type SpreadsheetHistoryItem,
  sheetHistory,
} from '../history/SpreadsheetHistory.ts';
import { mmPerPixel } from '../view/SheetMetrics.ts';
import type { DrawingObjects } from './DrawingObjects.ts';
import { Signs } from './drawingPlaces.ts';
import { followDrawings } from './followDrawings.ts';
import { sheetInsertion } from './sheetInsertion.ts';
import { typeAgain, type WrittenText, writtenText } from './typedAgain.ts';

const { prototype: base } = CDocument;

/** Letters of a word that follow each other that soon are one step to undo. */
const sameStep = 1500;
const composing: readonly number[] = [
  historydescription_Document_CompositeInput,
  historydescription_Document_CompositeInputReplace,
];
/** What can be done once more in the same text, whatever others have made of it. */
const typing: readonly number[] = [
  ...composing,
  historydescription_Document_AddLetter,
  historydescription_Document_BackSpaceButton,
  historydescription_Document_DeleteButton,
  historydescription_Document_EnterButton,
];
const selectionColor = 'rgba(51,102,204,0.3)';

/** The corner of the sheet in the view, in its pixels. */
interface Origin {
  readonly left: number;
  readonly top: number;
}

const texts = methodsOf<SheetTexts>()({
  getGraphicController(): SheetDrawingsController {
    return this.layer.controller;
  },
  IsDocumentEditor(): boolean {
    return false;
  },
  Get_Theme(): CTheme {
    return this.layer.view.workbook?.theme ?? this.theme;
  },
  canEnterText(): boolean {
    return this.targetContent !== null && this.layer.canEdit() && base.canEnterText.call(this);
  },

  // The pointer: what is no text, the controller has taken

  pressDrawing(): boolean {
    return false;
  },
  dragDrawings(): boolean {
    return false;
  },
  dropDrawings(): boolean {
    return false;
  },
  keyOnDrawings(): boolean {
    return false;
  },
  findDrawingText(x: number, y: number): CDocumentContentBase | null {
    return this.layer.controller.findText(x, y, 0);
  },
  enterTextAt(x: number, y: number): void {
    const text = this.findDrawingText(x, y, 0);
    if (text) {
      this.enterContent(text, docpostype_DrawingObjects);
      this.layer.controller.selectText(text, 0);
    } else this.stopText();
  },
  grabSelectedText(): boolean {
    return false;
  },
  UpdateCursorType(): void {},

  // Each command is a step of the sheet's history

  runAction(description: number, change: () => void, data?: unknown): void {
    if (this.isWorking) {
      change();
      return;
    }
    this.isWorking = true;
    this.joinTyping(description, data);
    const before = typing.includes(description) ? writtenText(this) : null;
    try {
      this.layer.changeDrawings(description, change);
    } finally {
      this.isWorking = false;
    }
    this.noteTyping(before);
    this.revealCaret();
    this.UpdateSelection();
    this.UpdateInterface();
  },
  /** A composition of which nothing has come leaves no step. Others may have it already. */
  dropComposition(): void {
    const history = sheetHistory();
    const sent = history.CollaborativeEditing?.steps?.lastSentPoint ?? -1;
    if (history.Index !== (this.composition?.step ?? -1) + 1 || sent >= history.Index) return;
    history.CancelStep();
    history.ClearRedo();
    editor?.sendEvent('kwe_onCanUndo', history.Can_Undo());
  },
  StartAction(): void {},
  FinalizeAction(): void {},
  Recalculate(): void {},
  RecalculateFromStart(): void {},
  UpdateUndoRedo(): void {},
  UpdateRulers(): void {},
  UpdateTracks(): void {},
  Redraw(): void {
    this.layer.showDrawingObjects();
  },
  RequestSpellCheck(): void {},

  UpdateSelection(): void {
    if (!this.isWorking) this.layer.updateOverlay();
  },
  UpdateInterface(): void {
    if (!this.isWorking) this.layer.sendGraphicObjectProps();
  },
});

const groups = [texts, sheetInsertion] as const;
export interface SheetTexts extends MethodsBeyond<CDocument, typeof groups> {}

/** The texts in the drawings of a sheet. That with the cursor takes the same commands as the text of a document. */
export class SheetTexts extends CDocument {
  override bPresentation = true;
  /** A command runs: what it means for the screen is seen when it is done. */
  isWorking = false;
  private readonly caret: Caret;
  /** What was selected before and after each step. */
  private readonly steps = new WeakMap<object, { before: readonly object[]; after: readonly object[] }>();
  private lastTyping = { description: -1, time: 0, point: null as object | null };

  constructor(readonly layer: DrawingObjects) {
    super();
    this.Pages = [new DocumentPage()];
    this.caret = new Caret(layer.view.grid);
  }

  /** Takes the cursor into the text of a drawing; without one, out of it. The drawing stays selected. */
  enter(text: CDocumentContentBase | null): void {
    if (text) this.enterContent(text, docpostype_DrawingObjects);
    else this.stopText();
    // Bent letters stand straight while somebody writes.
    this.Redraw();
  }
  stopText(): void {
    if (this.targetContent) this.enterContent(this, docpostype_Content);
    this.lastTyping.point = null;
    this.Redraw();
  }

  /** The step that was made last, of which the history has a record. */
  get point(): HistoryPoint | null {
    const { Points, Index } = sheetHistory();
    return Points[Index] ?? null;
  }

  /** A word is taken back together with the spaces behind it, and so is what keys remove one after the other. */
  joinTyping(description: number, data: unknown): void {
    const { lastTyping: last } = this;
    const now = Date.now();
    const isOpen = last.point !== null && last.point === this.point && !this.IsSelectionUse();
    if (isOpen && this.goesOn(description, data, now - last.time < sameStep)) sheetHistory().JoinNextPoint();
    Object.assign(last, { description, time: now });
  }
  private goesOn(description: number, data: unknown, isSoon: boolean): boolean {
    const { description: before } = this.lastTyping;
    const isComposed = composing.includes(before);
    switch (description) {
      case historydescription_Document_CompositeInputReplace:
        return isComposed;
      case historydescription_Document_AddLetter: {
        const isNewWord = this.getTextBeforeCursor(1) === ' ' && !lettersOf((data ?? '') as TypedText).startsWith(' ');
        return isSoon && !isNewWord && (isComposed || before === description);
      }
      case historydescription_Document_BackSpaceButton:
      case historydescription_Document_DeleteButton:
        return isSoon && before === description;
      default:
        return false;
    }
  }
  noteTyping(before: WrittenText | null): void {
    const { point, targetContent: text } = this;
    this.lastTyping.point = point;
    if (!point || !before || !text) return;
    const first = this.written.get(point) ?? before;
    this.written.set(point, first);
    const after = new Signs(text);
    point.again = () => typeAgain(this, first, after);
  }
  /** The text as it was before each step that has typed in it. */
  private readonly written = new WeakMap<object, WrittenText>();

  /** The cell whose text the cursor stands in has another one now. */
  followLinkedText(): void {
    const text = this.targetContent;
    const next = text && drawingOfText(text)?.getDocContent();
    if (!next || next === text) return;
    this.enterContent(next, docpostype_DrawingObjects);
    next.MoveCursorToEndPos(false);
  }

  noteStep(point: object, before: readonly object[]): void {
    this.steps.set(point, { before: this.steps.get(point)?.before ?? before, after: this.GetSelectionState() });
  }

  /** Whether everything is still there: others may have changed a drawing since, which is another object then. */
  private isSelectable(state: readonly object[]): boolean {
    const { Target, Drawings } = state.at(-1) as SelectionState;
    const owner = Target === this ? null : drawingOfText(Target);
    const drawings = [
      ...Drawings.flatMap((one) => one.drawings),
      ...(owner ? [owner.group?.getMainGroup() ?? owner] : []),
    ];
    return drawings.every((drawing) => this.layer.hasDrawing(drawing));
  }

  /**
   * A step was taken back or made again, with the selection of cells of that time: drawings and texts are selected as then.
   * Answers whether it was about drawings alone.
   */
  afterHistory(selection: HistorySelection | null): boolean {
    this.lastTyping.point = null;
    const { Points, Index } = sheetHistory();
    const [undone, done] = [Points[Index + 1], Points[Index]];
    const isUndone = undone !== undefined && undone.SelectRange === selection;
    const state = isUndone ? this.steps.get(undone)?.before : done && this.steps.get(done)?.after;
    const former = this.targetContent;
    followDrawings(this.layer);
    const text = this.targetContent;
    const drawing = text && drawingOfText(text);
    const isThere = drawing && this.layer.hasDrawing(drawing.group?.getMainGroup() ?? drawing);
    if (text && (!isThere || drawing.getDocContent() !== text)) {
      this.targetContent = null;
      this.CurPos.Type = docpostype_Content;
    }
    if (state && this.isSelectable(state)) this.SetSelectionState(state);
    else if (this.targetContent && text === former) {
      this.targetContent.RemoveSelection();
      this.targetContent.MoveCursorToEndPos(false);
    }
    this.followLinkedText();
    // What was selected has gone: the cells have the keys again.
    const { view, isActive, pointer } = this.layer;
    if (!isActive && pointer.hasKeys) view.focus();
    const { Items = [] } = (isUndone ? undone : done) ?? {};
    const isOfDrawings = ({ Class, Type }: SpreadsheetHistoryItem): boolean =>
      !Class || Type === historyitem_Worksheet_ChangeBelongings;
    return Items.some(({ Class }) => !Class) && Items.every(isOfDrawings);
  }

  // On the screen

  /** A keyboard may have come up, or the text has gone on below the view. */
  revealCaret(): void {
    const text = this.targetContent;
    const caret = text && !text.IsSelectionUse() ? text.RecalculateCurPos(false, false, false) : null;
    if (!caret) return;
    const { X, Y, Height, Transform } = caret;
    const [x, y] = Transform ? toFrame(Transform, X, Y) : [X, Y];
    this.layer.view.revealBox({ x: Math.abs(x) / mmPerPixel, y: y / mmPerPixel, w: 1, h: Height / mmPerPixel });
  }

  paintCaret(): void {
    const { layer, caret, targetContent: text } = this;
    const { view } = layer;
    const isShown = text !== null && layer.canEdit() && (!text.IsSelectionUse() || text.IsSelectionEmpty());
    if (isShown) {
      const { X, Y, Height, PageNum, Transform } = text.RecalculateCurPos(false, false, false)!;
      caret.place = { X, Y, Height, page: PageNum };
      caret.matrix = Transform ?? null;
    }
    caret.isShown = isShown;
    const { place, matrix } = caret;
    const at = place && (matrix ? toFrame(matrix, place.X, place.Y) : ([place.X, place.Y] as const));
    const origin = isShown && at ? layer.originAt(...at) : null;
    const scale = view.zoom / mmPerPixel;
    caret.follow(origin, scale);
    if (origin && at) layer.pointer.moveInput(origin.left + at[0] * scale, origin.top + at[1] * scale);
  }

  paintSelection(context: CanvasRenderingContext2D, { left, top }: Origin, scale: number): void {
    const text = this.targetContent;
    if (!text?.IsSelectionUse()) return;
    const matrix = this.getTargetTransform();
    const ratio = KweBrowser.retinaPixelRatio;
    context.save();
    context.setTransform(scale * ratio, 0, 0, scale * ratio, left * ratio, top * ratio);
    if (matrix) context.transform(matrix.sx, matrix.shy, matrix.shx, matrix.sy, matrix.tx, matrix.ty);
    context.fillStyle = selectionColor;
    for (const { X, Y, W, H } of text.getSelectionRects(0)) context.fillRect(X, Y, W, H);
    context.restore();
  }
}
addMethods(SheetTexts, groups);
