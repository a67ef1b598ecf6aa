import {
  c_oKweRevisionsChangeType as kinds,
  c_oKweRevisionsMove as moves,
} from '../../common/base/codes/textFormatting.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { ProcessedMove } from '../run/runReview.ts';
import { CompareDocumentPositions, type DocumentPosition } from '../sections/CompareDocumentPositions.ts';
import { CRevisionsChange } from './CRevisionsChange.ts';
import type { CTrackRevisionsManager } from './CTrackRevisionsManager.ts';
import type { MoveMark } from './reviewServices.ts';

interface MoveSide {
  Start: MoveMark | null;
  End: MoveMark | null;
}
/** The four marks of a move: around where the text was, and around where it is. */
export interface MoveMarks {
  From: MoveSide;
  To: MoveSide;
}

/** The move that is being accepted or rejected, one side after the other. */
export class ProcessedTrackMove implements ProcessedMove {
  private isFrom = false;
  /** Moves whose marks were met on the way. They stay. */
  readonly others = new Set<string>();

  constructor(
    private readonly id: string,
    readonly UserId: string,
  ) {}

  GetMoveId(): string {
    return this.id;
  }
  GetUserId(): string {
    return this.UserId;
  }
  IsFrom(): boolean {
    return this.isFrom;
  }
  SetFrom(isFrom: boolean): void {
    this.isFrom = isFrom;
  }
  RegisterOtherMove(id: string): void {
    this.others.add(id);
  }
}

const slotOf = (marks: MoveMarks, mark: MoveMark): [MoveSide, keyof MoveSide] => [
  mark.IsFrom() ? marks.From : marks.To,
  mark.IsStart() ? 'Start' : 'End',
];

const isComplete = (side: MoveSide | undefined): side is { Start: MoveMark; End: MoveMark } =>
  side?.Start?.IsUseInDocument() === true && side.End?.IsUseInDocument() === true;

const markOf = (change: CRevisionsChange): MoveMark | null =>
  change.GetType() === kinds.MoveMark ? (change.GetValue() as MoveMark) : null;

const placeOf = (change: CRevisionsChange): DocumentPosition => {
  const element = change.GetElement();
  const start = change.GetStartPos();
  const Position = typeof start === 'number' ? start : (start?.Get(0) ?? 0);
  return element ? [...element.GetDocumentPositionFromObject(), { Class: element, Position }] : [];
};

/** Text that was moved: what stands between two marks counts as one change, on each of the two sides. */
export const trackedMoves = methodsOf<CTrackRevisionsManager>()({
  // The marks

  /** An id for a new move. */
  GetNewMoveId(): string {
    return `move${this.MoveId++}`;
  },
  UpdateMoveId(id: string): void {
    const [digits] = /\d{1,9}$/.exec(id) ?? [];
    if (digits) this.MoveId = Math.max(this.MoveId, Number(digits) + 1);
  },

  RegisterMoveMark(mark: MoveMark | null): void {
    if (!mark) return;
    const id = mark.GetMarkId();
    this.UpdateMoveId(id);
    const marks = this.MoveMarks.get(id) ?? {
      From: { Start: null, End: null },
      To: { Start: null, End: null },
    };
    this.MoveMarks.set(id, marks);
    const [side, slot] = slotOf(marks, mark);
    // Copies of the text have marks of the same id.
    if (!side[slot]?.IsUseInDocument()) side[slot] = mark;
  },
  UnregisterMoveMark(mark: MoveMark): void {
    const marks = this.MoveMarks.get(mark.GetMarkId());
    if (!marks) return;
    const [side, slot] = slotOf(marks, mark);
    if (side[slot] === mark) side[slot] = null;
  },
  GetMoveMarks(id: string): MoveMarks | undefined {
    return this.MoveMarks.get(id);
  },

  // What they enclose

  /** The side of a move to which a change belongs; null where a mark of it is missing. */
  findMoveSide(change: CRevisionsChange): { id: string; Start: MoveMark; End: MoveMark } | null {
    const name = change.IsMoveFrom() ? 'From' : 'To';
    const mark = markOf(change);
    if (mark) {
      const side = this.MoveMarks.get(mark.GetMarkId())?.[name];
      return isComplete(side) ? { id: mark.GetMarkId(), ...side } : null;
    }
    const place = placeOf(change);
    for (const [id, { [name]: side }] of this.MoveMarks) {
      if (!isComplete(side)) continue;
      const isBehindStart = CompareDocumentPositions(side.Start.GetDocumentPositionFromObject(), place) <= 0;
      if (isBehindStart && CompareDocumentPositions(side.End.GetDocumentPositionFromObject(), place) >= 0)
        return { id, ...side };
    }
    return null;
  },

  /** The whole side of a move, as one change; the change itself where its move has lost a mark. */
  CollectMoveChange(change: CRevisionsChange): CRevisionsChange {
    if (change.IsComplexChange()) return change;
    const side = this.findMoveSide(change);
    const parts = side ? this.partsOfSide(side.Start, side.End) : [];
    if (!side || !parts.length) return change;
    const isFrom = side.Start.IsFrom();
    const complex = new CRevisionsChange();
    const info = side.Start.GetReviewInfo();
    complex.SetType(isFrom ? kinds.TextRem : kinds.TextAdd);
    complex.SetValue(parts.filter((part) => part.IsMovedText()).flatMap((part) => part.GetValue()));
    complex.SetElement(parts[0]!.GetElement()!);
    complex.SetUserId(info.GetUserId());
    complex.SetUserName(info.GetUserName());
    complex.SetDateTime(info.GetDateTime());
    complex.SetMoveType(isFrom ? moves.MoveFrom : moves.MoveTo);
    complex.SetMoveId(side.id);
    complex.SetMovedDown(this.isMovedDown(side.id));
    complex.SetSimpleChanges(parts);
    return complex;
  },

  /** The changes from one mark to the other, in the order of the text. */
  partsOfSide(start: MoveMark, end: MoveMark): CRevisionsChange[] {
    const [first, last] = [start.GetParagraph(), end.GetParagraph()];
    const from = start.GetReviewChange();
    const to = end.GetReviewChange();
    if (!first || !last || !from || !to) return [];
    const isInside = (change: CRevisionsChange): boolean => {
      const mark = markOf(change);
      if (mark) return mark === start || mark === end;
      if (!change.IsMove() || change.IsMoveFrom() !== start.IsFrom()) return false;
      const place = placeOf(change);
      return CompareDocumentPositions(placeOf(from), place) <= 0 && CompareDocumentPositions(place, placeOf(to)) <= 0;
    };
    const parts: CRevisionsChange[] = [];
    for (let element = first as ReturnType<CRevisionsChange['GetElement']>; element; ) {
      parts.push(...this.GetElementChanges(element.Id).filter(isInside));
      if (element === last) break;
      element = this.LogicDocument.findChangedElement(1, element);
    }
    return [from, ...parts.filter((part) => part !== from && part !== to), to];
  },

  isMovedDown(id: string): boolean {
    const { From, To } = this.MoveMarks.get(id) ?? {};
    const [from, to] = [From?.Start, To?.Start];
    return (
      Boolean(from && to) &&
      CompareDocumentPositions(from!.GetDocumentPositionFromObject(), to!.GetDocumentPositionFromObject()) < 0
    );
  },

  /** The changes of both sides; none where a start has gone. */
  GetAllMoveChanges(id: string): { From: CRevisionsChange[]; To: CRevisionsChange[] } {
    const { From, To } = this.MoveMarks.get(id) ?? {};
    const [from, to] = [From?.Start?.GetReviewChange(), To?.Start?.GetReviewChange()];
    if (!from || !to) return { From: [], To: [] };
    const parts = (change: CRevisionsChange): CRevisionsChange[] => this.CollectMoveChange(change).GetSimpleChanges();
    return { From: parts(from), To: parts(to) };
  },

  GetMoveMarkChange(id: string, isFrom: boolean, isStart: boolean): CRevisionsChange | null {
    this.CompleteTrackChanges();
    const changes = this.GetAllMoveChanges(id)[isFrom ? 'From' : 'To'];
    return changes.find((change) => markOf(change)?.IsStart() === isStart) ?? null;
  },

  /** The marks of moves go when no text between them is open any more. */
  dropSettledMoves(): void {
    this.CompleteTrackChanges();
    const isOpen = (side: MoveSide): boolean =>
      isComplete(side) && this.partsOfSide(side.Start, side.End).some((change) => change.IsMovedText());
    for (const { From, To } of this.MoveMarks.values())
      if (!isOpen(From) && !isOpen(To))
        for (const mark of [From.Start, From.End, To.Start, To.End]) mark?.RemoveThisMarkFromDocument();
  },

  // The move in work

  StartProcessReviewMove(id: string, userId: string): ProcessedTrackMove {
    this.ProcessMove = new ProcessedTrackMove(id, userId);
    return this.ProcessMove;
  },
  EndProcessReviewMove(): void {
    this.ProcessMove = null;
  },
  GetProcessTrackMove(): ProcessedTrackMove | null {
    return this.ProcessMove;
  },
});
