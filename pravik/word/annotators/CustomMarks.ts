import { g_oTableId } from '../../common/base/globals.ts';
import type { CDocument } from '../document/CDocument.ts';
import type { CParagraphContentPos } from '../paragraph/CParagraphContentPos.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import type { CustomMark } from './CustomMark.ts';

export interface MarkedRange {
  start: CustomMark | null;
  end: CustomMark | null;
}
type Ranges = Map<string, MarkedRange>;
/** Stretches by who has marked them, and by their ids. */
export type RangesByHandler = Map<string, Map<string, CustomMark>>;

/** All that plug-ins have marked in a document. Runs don't know of it: they only tell what happens to their letters. */
export class CustomMarks {
  readonly runs = new Map<string, Map<string, CustomMark>>();
  readonly paragraphs = new Map<string, Map<string, Ranges>>();

  constructor(readonly logicDocument: CDocument) {}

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
  private removeMarkFromRun(mark: CustomMark | null): void {
    if (!mark) return;
    const id = mark.getRun().GetId();
    const marks = this.runs.get(id);
    marks?.delete(mark.getId());
    if (marks?.size === 0) this.runs.delete(id);
  }

  /** Without a redraw: the next marks follow. */
  clear(paragraph: Paragraph, handlerId: string): void {
    this.takeRanges(paragraph.GetId(), handlerId);
  }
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
    const { start, end } = this.paragraphs.get(paragraphId)?.get(handlerId)?.get(rangeId) ?? {};
    const [from, to] = [start?.getParaPos(), end?.getParaPos()];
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
    for (const ranges of this.paragraphs.get(paragraph.GetId())?.values() ?? [])
      for (const { start, end } of ranges.values()) {
        const [from, to] = [start?.getParaPos(), end?.getParaPos()];
        if (start && from && to) yield [start, from, to];
      }
  }
  getStartedMarks(paragraph: Paragraph, position: CParagraphContentPos): CustomMark[] {
    return [...this.complete(paragraph)]
      .filter(([, from, to]) => from.Compare(position) < 0 && to.Compare(position) > 0)
      .map(([start]) => start);
  }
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
      if (mark.getRun() !== next) continue;
      this.runs.get(runId)!.delete(mark.getId());
      this.keepInRun(mark);
    }
    if (this.runs.get(runId)?.size === 0) this.runs.delete(runId);
  }
  onConcatRun(run: ParaRun, length: number, nextId: string): void {
    const marks = this.runs.get(nextId);
    if (!marks) return;
    this.runs.delete(nextId);
    for (const mark of marks.values()) {
      mark.onConcat(length, run);
      this.keepInRun(mark);
    }
  }
}

const redraw = (paragraphId: string): void => g_oTableId.Get_ById<Paragraph>(paragraphId)?.ReDraw();
