import type { HeldPlace } from '../../common/api/WaitingChanges.ts';
import { History } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { TrackedPosition, TrackedStep } from '../../common/history/TrackedPositions.ts';
import type { DrawingSelectionState } from '../../common/interaction/controller/controllerSelection.ts';
import type { CDocumentContentBase } from '../content/CDocumentContentBase.ts';
import type { HeaderFooterCursor } from '../headers-footers/CHdrFtrController.ts';
import type { NotesCursor } from '../notes/notesCursorState.ts';
import {
  CompareDocumentPositions,
  type DocumentPosition,
  type DocumentPositionStep,
} from '../sections/CompareDocumentPositions.ts';
import type { CDocument } from './CDocument.ts';

/** The cursor and the selection, by places in the text that follow what is edited around them. */
export interface DocumentState {
  readonly Type: number;
  readonly CurPage: number;
  /** What the page shows, where that may get another place. */
  readonly shown?: object | undefined;
  /** The text that has the cursor. */
  readonly Target: CDocumentContentBase;
  readonly isSelected: boolean;
  /** It was selected from its end on. */
  readonly isBackward: boolean;
  /** The pointer has chosen whole words. */
  readonly areWords: boolean;
  readonly Drawings: readonly DrawingSelectionState[];
  Pos: TrackedPosition;
  StartPos: TrackedPosition;
  EndPos: TrackedPosition;
  /** What headers, footers and notes keep of themselves. */
  readonly own: HeaderFooterCursor & NotesCursor;
}

interface Placed {
  GetDocumentPositionFromObject(): DocumentPosition;
  IsUseInDocument?(): boolean;
  GetParagraph?(): { IsUseInDocument(): boolean } | null;
}
const isPlaced = (object: object): object is Placed => 'GetDocumentPositionFromObject' in object;

/** The way to an object from the top of the document; null for one that has left it. */
function wayTo(object: object): DocumentPosition | null {
  if (!isPlaced(object)) return null;
  const isUsed = object.IsUseInDocument?.() ?? object.GetParagraph?.()?.IsUseInDocument() ?? true;
  const way = isUsed ? object.GetDocumentPositionFromObject() : [];
  return way.length ? way : null;
}

/** The way to a place as it is now. Where its end has gone, it leads to where that was. */
function refreshed(position: DocumentPosition): DocumentPosition {
  for (let depth = position.length - 1; depth > 0; depth--) {
    const step = position[depth]!;
    const way = wayTo(step.Class);
    if (!way) continue;
    const isCut = depth < position.length - 1;
    return [...way, isCut ? { ...step, Deleted: true } : step];
  }
  const [first] = position;
  return first ? [position.length > 1 ? { ...first, Deleted: true } : first] : [];
}

/** The state of the cursor that survives edits, and document positions in general. */
export const documentState = methodsOf<CDocument>()({
  /** Whether a run or something larger is in the document, and not only known to it. */
  holds(object: object): boolean {
    return wayTo(object) !== null;
  },

  /** Whoever saves a state loads it again or drops it: until then it follows all edits. */
  SaveDocumentState(isRemoveSelection = true, isForLater = false): DocumentState {
    const Target = this.getTargetContent();
    const places = (isSelection: boolean, isStart: boolean): DocumentPositionStep[] =>
      Target.GetContentPosition(isSelection, isStart);
    const [StartPos, EndPos] = [places(true, true), places(true, false)];
    const isSelected = Target.IsSelectionUse();
    const isBackward = CompareDocumentPositions(StartPos, EndPos) >= 0;
    const state: DocumentState = {
      Type: this.CurPos.Type,
      CurPage: this.CurPage,
      Target,
      isSelected,
      isBackward,
      areWords: Target.GetCurrentParagraph()?.areWordsChosen() ?? false,
      Drawings: this.getGraphicController(this.CurPage)?.getSelectionState() ?? [],
      Pos: places(false, false),
      StartPos,
      EndPos,
      own: {},
    };
    if (Target === this.HdrFtr.CurHdrFtr?.Content)
      this.HeaderFooterController.SaveDocumentStateBeforeLoadChanges(state.own);
    this.getCurrentNotes()?.SaveDocumentStateBeforeLoadChanges(state.own);
    const start = isSelected && (isBackward ? EndPos : StartPos);
    for (const position of positionsOf(state))
      History.Positions?.Add(position, position === start ? 'start' : isForLater ? 'held' : 'usual');
    if (isRemoveSelection) this.RemoveSelection();
    return state;
  },

  DropDocumentState(state: DocumentState): void {
    for (const position of positionsOf(state)) History.Positions?.Remove(position);
  },

  LoadDocumentState(state: DocumentState): void {
    this.DropDocumentState(state);
    const { Target, Type, own } = state;
    this.RemoveSelection();
    for (const name of ['Pos', 'StartPos', 'EndPos'] as const) {
      state[name] = this.placeIn(Target, state[name]);
      if (own[name]) own[name] = this.placeIn(Target, own[name]);
    }
    if (own.HdrFtr) this.HeaderFooterController.RestoreDocumentStateAfterLoadChanges(own);
    else if (Target === this || Target.GetParent()?.IsUseInDocument?.(Target.Id)) {
      this.enterContent(Target, Type);
      const notes = this.getCurrentNotes();
      if (notes) notes.RestoreDocumentStateAfterLoadChanges(own);
      else this.placeCursorByState(state);
    } else this.enterContent(this, 0);
    if (state.areWords && Target.IsSelectionUse()) Target.GetCurrentParagraph()?.keepWordsChosen();
    this.CurPage = Math.min(state.CurPage, Math.max(0, this.Pages.length - 1));
    this.getGraphicController(this.CurPage)?.setSelectionState(state.Drawings);
    this.private_CorrectDocumentPosition();
    this.UpdateSelection();
    this.UpdateInterface();
  },

  /** Runs an edit that needs the cursor for itself. */
  keepingDocumentState(run: () => void): void {
    const state = this.SaveDocumentState(false);
    try {
      run();
      this.LoadDocumentState(state);
    } finally {
      this.DropDocumentState(state);
    }
  },

  /** What is typed there until then stands behind what comes. */
  holdPlace(): HeldPlace {
    this.leaveLostPlace();
    const held = this.SaveDocumentState(false, true);
    return {
      change: (make) => this.changeAt(held, make),
      drop: () => this.DropDocumentState(held),
    };
  },

  /** Who was in a text that a script has removed goes on outside it. */
  leaveLostPlace(): void {
    const state = this.SaveDocumentState(false);
    if (this.hasPlace(state)) this.DropDocumentState(state);
    else this.LoadDocumentState(state);
  },

  changeAt(held: DocumentState, make: () => void): boolean {
    this.DropDocumentState(held);
    if (!this.hasPlace(held)) return false;
    const now = this.SaveDocumentState(false);
    if (isSamePlace(held, now)) {
      this.DropDocumentState(now);
      make();
      return true;
    }
    this.keepingView(() => {
      this.LoadDocumentState(withoutLostText(held));
      try {
        make();
      } finally {
        this.LoadDocumentState(now);
      }
    });
    return true;
  },

  /** Whether there is still something of the paragraph that had the cursor, or of the drawings that were selected. */
  hasPlace({ Target, Pos, StartPos, isSelected, Drawings: [selected], CurPage }: DocumentState): boolean {
    const surface = this.getGraphicController(CurPage)?.drawingObjects;
    if (selected?.drawings.length) return selected.drawings.some((drawing) => surface?.hasDrawing(drawing));
    const place = isSelected ? StartPos : Pos;
    const depth = place.findIndex(({ Class }) => (Class as { IsParagraph?(): boolean }).IsParagraph?.());
    const isThere = Target === this || Target.GetParent()?.IsUseInDocument?.(Target.Id) === true;
    return isThere && (depth < 0 || place.slice(depth).some(({ Class }) => wayTo(Class) !== null));
  },

  placeCursorByState({ Target, isSelected, Pos, StartPos, EndPos }: DocumentState): void {
    // Of text that has gone, both ends have come to one place: nothing else is selected instead.
    const isGone =
      !(StartPos.at(-1)?.Class as { IsRun?(): boolean } | undefined)?.IsRun?.() &&
      StartPos.length === EndPos.length &&
      StartPos.every(({ Class, Position }, at) => Class === EndPos[at]!.Class && Position === EndPos[at]!.Position);
    if (isSelected && StartPos.length && isGone) Target.SetContentPosition(StartPos, 0, 0);
    else if (isSelected && StartPos.length && EndPos.length) Target.SetSelectionByContentPositions(StartPos, EndPos);
    else if (Pos.length) Target.SetContentPosition(Pos, 0, 0);
  },

  /** The way through a text to a place, as it is after the edits since. */
  placeIn(content: CDocumentContentBase, position: DocumentPosition): TrackedStep[] {
    const way = refreshed(position);
    const start = way.findIndex(({ Class }) => Class === content);
    return start < 0 ? [] : way.slice(start);
  },

  /** The way to the start of the selection, and then that to its end. */
  getSelectedPlaces(): DocumentPosition {
    const content = this.getTargetContent();
    return [...content.GetContentPosition(true, true), ...content.GetContentPosition(true, false)];
  },

  /** Brings ways down to the text up to date with what was edited since they were taken. */
  RefreshDocumentPositions(positions: (DocumentPosition | null)[]): void {
    for (const [index, position] of positions.entries()) if (position) positions[index] = refreshed(position);
  },

  /** The cursor stays within the text, whatever has gone. */
  private_CorrectDocumentPosition(): void {
    const { CurPos, Content } = this;
    if (CurPos.ContentPos >= 0 && CurPos.ContentPos < Content.length) return;
    this.mainText('RemoveSelection');
    const isBefore = CurPos.ContentPos < 0;
    CurPos.ContentPos = isBefore ? 0 : Content.length - 1;
    if (isBefore) Content[0]?.MoveCursorToStartPos(false);
    else Content.at(-1)?.MoveCursorToEndPos(false);
  },

  /** Where the cursor stands, or the end of the selection, on the way from the top of its text. */
  Get_CursorLogicPosition(): DocumentPosition | null {
    return this.private_GetLogicDocumentPosition(this.getTargetContent());
  },
  getDocumentContentPosition(isSelection?: boolean, isStart?: boolean): DocumentPosition | null {
    return this.private_GetLogicDocumentPosition(this.getTargetContent(), isSelection, isStart);
  },
  private_GetLogicDocumentPosition(
    content: CDocumentContentBase | null,
    isSelection?: boolean,
    isStart?: boolean,
  ): DocumentPosition | null {
    if (!content) return null;
    return content.GetContentPosition(isSelection ?? content.IsSelectionUse(), isSelection ? isStart : false);
  },
});

const areSame = (some: readonly unknown[], others: readonly unknown[]): boolean =>
  some.length === others.length && some.every((one, at) => one === others[at]);
const flat = (position: DocumentPosition): unknown[] => position.flatMap(({ Class, Position }) => [Class, Position]);

function isSamePlace(held: DocumentState, now: DocumentState): boolean {
  const [drawn, drawnNow] = [held.Drawings[0], now.Drawings[0]];
  const names = held.isSelected ? (['StartPos', 'EndPos'] as const) : (['Pos'] as const);
  return (
    held.Target === now.Target &&
    held.shown === now.shown &&
    held.isSelected === now.isSelected &&
    names.every((name) => areSame(flat(held[name]), flat(now[name]))) &&
    areSame(drawn?.drawings ?? [], drawnNow?.drawings ?? []) &&
    areSame(drawn?.members ?? [], drawnNow?.members ?? [])
  );
}

/** Of a selection that somebody has typed over, the place is left: what was typed isn't selected. */
function withoutLostText(held: DocumentState): DocumentState {
  const { StartPos, EndPos, isSelected, isBackward } = held;
  const [first, last] = isBackward ? [EndPos, StartPos] : [StartPos, EndPos];
  if (!isSelected || CompareDocumentPositions(first, last) < 0) return held;
  return { ...held, isSelected: false, Pos: last };
}

function positionsOf({ Pos, StartPos, EndPos, own }: DocumentState): TrackedPosition[] {
  return [Pos, StartPos, EndPos, own.Pos, own.StartPos, own.EndPos].filter(
    (one) => one !== undefined,
  ) as TrackedPosition[];
}
