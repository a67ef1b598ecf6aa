/*
 * Files each mark twice: under its run, so that edits of letters can shift it, and under
 * paragraph, handler and range, so that the two ends of a stretch are found together. Edits of a
 * run shift its marks at once, while a move of runs to another paragraph is only noted and is
 * settled by the next getHandlers. Undone and redone splits and joins take marks out of the run
 * lists for a time, so beginSplit and beginConcat need an endMove after them.
 */
import { g_oTableId } from '../../common/base/globals.ts';
import type { CDocument } from '../document/CDocument.ts';
import type { CParagraphContentPos } from '../paragraph/caret/CParagraphContentPos.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import type { CustomMark } from './CustomMark.ts';

/**
 * The ends are added one at a time and either can be null, so readers have to check both.
 */
export interface MarkedRange {
  start: CustomMark | null;
  end: CustomMark | null;
}
type Ranges = Map<string, MarkedRange>;
/** Stretches by who has marked them, and by their ids. */
export type RangesByHandler = Map<string, Map<string, CustomMark>>;

/** All that plug-ins have marked in a document. Runs don't know of it: they only tell what happens to their letters. */
export class CustomMarks {
  /**
   * By run id, then by mark id. A run without marks has no entry.
   */
  readonly runs = new Map<string, Map<string, CustomMark>>();
  /**
   * By paragraph id, then handler id, then range id. Levels that become empty are deleted by
   * takeRanges.
   */
  readonly paragraphs = new Map<string, Map<string, Ranges>>();
  /** Paragraphs whose runs may have gone to another one. */
  private readonly changed = new Set<string>();
  /** On their way from one run into another. */
  private moving: CustomMark[] = [];

  constructor(readonly logicDocument: CDocument) {}

  /**
   * The same end of the same range must not be filed yet: its older mark would be replaced here
   * but stay in the list of its run.
   */
  add(mark: CustomMark): void {
    this.keepInRun(mark);
    const paragraphId = mark.getParagraph().GetId();
    const handlers = this.paragraphs.get(paragraphId) ?? new Map<string, Ranges>();
    const ranges: Ranges = handlers.get(mark.getHandlerId()) ?? new Map();
    const range = ranges.get(mark.getRangeId()) ?? { start: null, end: null };
    range[mark.isStart() ? 'start' : 'end'] = mark;
    this.paragraphs.set(paragraphId, handlers.set(mark.getHandlerId(), ranges.set(mark.getRangeId(), range)));
  }
  private keepInRun(mark: CustomMark): void {
    const id = mark.getRun().GetId();
    this.runs.set(id, (this.runs.get(id) ?? new Map<string, CustomMark>()).set(mark.getId(), mark));
  }
  /**
   * Looks in the list of the run that the mark names now, so it has to come before the mark is
   * given another run.
   */
  private removeMarkFromRun(mark: CustomMark | null): void {
    if (!mark) return;
    const id = mark.getRun().GetId();
    const marks = this.runs.get(id);
    marks?.delete(mark.getId());
    if (marks?.size === 0) this.runs.delete(id);
  }

  onParagraphChange(paragraphId: string): void {
    if (this.paragraphs.has(paragraphId)) this.changed.add(paragraphId);
  }
  /** What is marked in a paragraph, after stretches have followed their runs. */
  getHandlers(paragraphId: string): Map<string, Ranges> | undefined {
    // The set is emptied first and the maps are walked as copies, because follow deletes from them
    // and adds to them. A stretch that has to wait is looked at again only after its paragraph has
    // been noted once more.
    const changed = [...this.changed];
    this.changed.clear();
    for (const id of changed)
      for (const [handlerId, ranges] of [...(this.paragraphs.get(id) ?? [])])
        for (const [rangeId, range] of [...ranges]) this.follow(id, handlerId, rangeId, range);
    return this.paragraphs.get(paragraphId);
  }
  private follow(id: string, handlerId: string, rangeId: string, { start, end }: MarkedRange): void {
    // The start decides where a stretch belongs, and the end does so only where there is no start.
    const own = (start ?? end)?.getRun().Paragraph;
    // Where a split went through a stretch, it waits: the split may be taken back.
    const isCut = start && end && end.getRun().Paragraph !== own;
    if (!own || isCut || own.GetId() === id) return;
    this.takeRanges(id, handlerId, rangeId);
    // An id that is used there already stays with its own stretch: whoever marks the text hears of it anew.
    if (this.paragraphs.get(own.GetId())?.get(handlerId)?.has(rangeId)) return;
    // Both marks are out of the maps by now. The new paragraph has to be set before add, which
    // reads from the mark where to file it.
    for (const mark of [start, end]) {
      if (!mark) continue;
      mark.setParagraph(own);
      this.add(mark);
    }
  }

  /** Without a redraw: the next marks follow. */
  clear(paragraph: Paragraph, handlerId: string): void {
    // Stretches whose runs have gone elsewhere are moved out first. Otherwise they would be
    // cleared along with this paragraph, and those that have just come in would be missed.
    this.getHandlers(paragraph.GetId());
    this.takeRanges(paragraph.GetId(), handlerId);
  }
  /**
   * Takes one range, or all of the handler's when no id is given, out of both maps. The result
   * tells whether there was anything to take, so that callers redraw only then.
   */
  private takeRanges(paragraphId: string, handlerId: string, rangeId?: string): boolean {
    const handlers = this.paragraphs.get(paragraphId);
    const ranges = handlers?.get(handlerId);
    if (!handlers || !ranges) return false;
    const taken = rangeId === undefined ? [...ranges.keys()] : ranges.has(rangeId) ? [rangeId] : [];
    for (const id of taken) {
      const { start, end } = ranges.get(id)!;
      this.removeMarkFromRun(start);
      this.removeMarkFromRun(end);
      ranges.delete(id);
    }
    if (ranges.size === 0) handlers.delete(handlerId);
    if (handlers.size === 0) this.paragraphs.delete(paragraphId);
    return taken.length > 0;
  }
  removeRange(paragraphId: string, handlerId: string, rangeId: string): void {
    if (this.takeRanges(paragraphId, handlerId, rangeId)) redraw(paragraphId);
  }
  removeAllRanges(paragraphId: string, handlerId: string): void {
    if (this.takeRanges(paragraphId, handlerId)) redraw(paragraphId);
  }
  /** Somebody who has marked text has gone. */
  removeHandlers(isGone: (handlerId: string) => boolean): void {
    for (const [paragraphId, handlers] of [...this.paragraphs])
      for (const handlerId of [...handlers.keys()]) if (isGone(handlerId)) this.removeAllRanges(paragraphId, handlerId);
  }

  selectRange(paragraphId: string, handlerId: string, rangeId: string): void {
    const { start, end } = this.getHandlers(paragraphId)?.get(handlerId)?.get(rangeId) ?? {};
    const [from, to] = [start?.getParaPos(), end?.getParaPos()];
    // An end whose run is not in the paragraph has no place there; the selection that exists is
    // then left alone.
    if (!start || !from || !to) return;
    const { logicDocument: document } = this;
    const paragraph = start.getParagraph();
    document.RemoveSelection();
    paragraph.SetSelectionUse(true);
    paragraph.SetSelectionContentPos(from, to);
    paragraph.Document_SetThisElementCurrent(false);
    document.UpdateSelection();
    document.UpdateInterface();
  }

  // What stands at a place

  private *complete(paragraph: Paragraph): Generator<[CustomMark, CParagraphContentPos, CParagraphContentPos]> {
    for (const ranges of this.getHandlers(paragraph.GetId())?.values() ?? [])
      for (const { start, end } of ranges.values()) {
        const [from, to] = [start?.getParaPos(), end?.getParaPos()];
        if (start && from && to) yield [start, from, to];
      }
  }
  /**
   * Both comparisons are strict: for a stretch from 4 to 7 the places 5 and 6 count, but 4 and 7
   * don't.
   */
  getStartedMarks(paragraph: Paragraph, position: CParagraphContentPos): CustomMark[] {
    return [...this.complete(paragraph)]
      .filter(([, from, to]) => from.Compare(position) < 0 && to.Compare(position) > 0)
      .map(([start]) => start);
  }
  /**
   * Here the edges count too, so a cursor between two stretches that touch is in both.
   */
  getMarksByPos(paragraph: Paragraph, position: CParagraphContentPos): CustomMark[] {
    return [...this.complete(paragraph)]
      .filter(([, from, to]) => from.Compare(position) <= 0 && to.Compare(position) >= 0)
      .map(([start]) => start);
  }

  // Runs

  forEachInRun(runId: string, visit: (mark: CustomMark) => void): void {
    this.runs.get(runId)?.forEach(visit);
  }
  /** Ends come before starts at the same place: stretches side by side don't run into each other. */
  flatRunMarks(runId: string): CustomMark[] {
    const marks = this.runs.get(runId);
    if (!marks) return [];
    return [...marks.values()].sort(
      (one, other) => one.getPos() - other.getPos() || Number(one.isStart()) - Number(other.isStart()),
    );
  }
  onSplitRun(runId: string, position: number, next: ParaRun): void {
    for (const mark of [...(this.runs.get(runId)?.values() ?? [])]) {
      mark.onSplit(position, next);
      // The mark already names the next run, so it is deleted here under the old id;
      // removeMarkFromRun would look in the wrong list.
      if (mark.getRun() !== next) continue;
      this.runs.get(runId)!.delete(mark.getId());
      this.keepInRun(mark);
    }
    if (this.runs.get(runId)?.size === 0) this.runs.delete(runId);
  }
  onAdd(runId: string, position: number, count: number): void {
    this.forEachInRun(runId, (mark) => mark.onAdd(position, count));
  }
  /** A stretch goes with the last of its letters. */
  onRemove(runId: string, position: number, count: number): void {
    const marks = this.runs.get(runId);
    if (!marks) return;
    const emptied: CustomMark[] = [];
    // This is decided before the marks shift, as afterwards both ends could stand at one place.
    // For a stretch from 4 to 7, removing five letters at 3 takes it away, while removing two at 4
    // leaves it from 4 to 5. Stretches that end in another run are not taken here.
    for (const mark of marks.values()) {
      const end = mark.isStart() && this.rangeOf(mark)?.end;
      if (end && end.getRun() === mark.getRun() && mark.getPos() >= position && mark.getPos() < end.getPos())
        if (end.getPos() <= position + count) emptied.push(mark);
    }
    for (const mark of marks.values()) mark.onRemove(position, count);
    for (const mark of emptied) this.takeRanges(mark.getParagraph().GetId(), mark.getHandlerId(), mark.getRangeId());
  }
  private rangeOf(mark: CustomMark): MarkedRange | undefined {
    return this.paragraphs.get(mark.getParagraph().GetId())?.get(mark.getHandlerId())?.get(mark.getRangeId());
  }

  // Undone and redone splits carry the letters over one by one: marks wait until all are there.

  beginSplit(runId: string, position: number, next: ParaRun): void {
    // The marks are first split as usual and then taken off the list of the next run. If they
    // stayed, onAdd would shift them again for letters they already count: a start at 0 would be
    // pushed on by the first letter put in there.
    this.onSplitRun(runId, position, next);
    this.moving = [...(this.runs.get(next.GetId())?.values() ?? [])];
    this.runs.delete(next.GetId());
  }
  beginConcat(run: ParaRun, length: number, nextId: string): void {
    // The length is that of the first run before the letters arrive: with 9, a mark at 2 in the
    // second run comes to 11.
    this.moving = [...(this.runs.get(nextId)?.values() ?? [])];
    this.runs.delete(nextId);
    for (const mark of this.moving) mark.onConcat(length, run);
  }
  endMove(): void {
    // A stretch can be taken away while its marks are on their way. Those must not come back into
    // a run's list.
    for (const mark of this.moving) if (this.isKnown(mark)) this.keepInRun(mark);
    this.moving = [];
  }
  /**
   * Compares the marks themselves, since the same ids may belong to a newer stretch by now.
   */
  private isKnown(mark: CustomMark): boolean {
    const range = this.rangeOf(mark);
    return range?.start === mark || range?.end === mark;
  }
}

const redraw = (paragraphId: string): void => g_oTableId.Get_ById<Paragraph>(paragraphId)?.ReDraw();
