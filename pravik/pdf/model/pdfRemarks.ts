import { historydescription_Pdf_Remark } from '../../common/base/codes/historyDescriptions.ts';
import {
  historyitem_PdfDocument_ChangedRemarks,
  historyitem_PdfDocument_Remarks,
} from '../../common/base/codes/historyItems.ts';
import { PdfCommandType } from '../../common/base/codes/pdfChanges.ts';
import { History } from '../../common/base/globals.ts';
import type { CMemory } from '../../common/base/memory/CMemory.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { json } from '../../common/base/records/kinds.ts';
import { propertyChange } from '../../common/history/changes/CChangesBaseProperty.ts';
import { type PdfAnswer, type PdfNewRemark, type PdfRect, type PdfRemark, tellRemark } from '../library/types.ts';
import type { PdfSource } from '../view/PdfPictures.ts';
import type { CPDFDoc } from './CPDFDoc.ts';
import type { CPDFPage } from './CPDFPage.ts';
import { overlaps } from './pdfRedacts.ts';

/** Words that somebody has marked on a page, and what he says of them. */
export interface AddedRemark extends PdfNewRemark {
  readonly pageId: string;
}

/** A remark that came with the file. */
export interface ChangedRemark extends PdfSource {
  readonly place: number;
  /** What it says now; null for one that is gone, nothing for one that says what it said. */
  readonly text?: string | null;
  /** What people say to it. */
  readonly answers?: readonly PdfAnswer[];
}

/** A remark as it stands now, on a page that may move. */
export interface ShownRemark extends PdfRemark {
  readonly page: CPDFPage;
  readonly added?: AddedRemark;
  /** It is an answer that isn't in the file yet. */
  readonly answer?: PdfAnswer;
}

const noLayout = { noLayout: true };
const CChangesPDFRemarks = propertyChange(
  historyitem_PdfDocument_Remarks,
  json<readonly AddedRemark[]>(),
  (document: CPDFDoc, list) => document.takeAddedRemarks(list ?? []),
  noLayout,
);
const CChangesPDFChangedRemarks = propertyChange(
  historyitem_PdfDocument_ChangedRemarks,
  json<readonly ChangedRemark[]>(),
  (document: CPDFDoc, list) => document.takeChangedRemarks(list ?? []),
  noLayout,
);

const isOf =
  (source: PdfSource, place?: number) =>
  (remark: ChangedRemark): boolean =>
    remark.file === source.file && remark.index === source.index && (place === undefined || remark.place === place);

/** What is left of lines beside areas. */
const beside = (lines: readonly PdfRect[], areas: readonly PdfRect[]): PdfRect[] =>
  areas.reduce<readonly PdfRect[]>(
    (left, area) =>
      left.flatMap((line) => {
        if (!overlaps(line, area)) return [line];
        const [from, top, to, bottom] = line;
        const parts: PdfRect[] = [
          [from, top, area[0], bottom],
          [area[2], top, to, bottom],
        ];
        return parts.filter(([start, , end]) => end > start);
      }),
    lines,
  ) as PdfRect[];

/** Whether remarked places hold most of some lines. Those of lines right above and below reach into them. */
function areRemarked(lines: readonly PdfRect[], places: readonly PdfRect[]): boolean {
  let [all, remarked] = [0, 0];
  for (const [left, top, right, bottom] of lines) {
    const middle = (top + bottom) / 2;
    const held = places.map(([from, upper, to, lower]) =>
      upper < middle && middle < lower ? Math.min(right, to) - Math.max(left, from) : 0,
    );
    all += right - left;
    remarked += Math.max(0, ...held);
  }
  return 2 * remarked > all;
}

/** Of remarks about the same place the one about the least; of these the last: answers come after what they answer. */
function narrowest(remarks: readonly ShownRemark[]): ShownRemark | null {
  const sizeOf = ({ rects }: ShownRemark): number =>
    Math.round(rects.reduce((size, [left, top, right, bottom]) => size + (right - left) * (bottom - top), 0));
  return remarks.reduce<ShownRemark | null>((one, other) => (one && sizeOf(one) < sizeOf(other) ? one : other), null);
}

/** The remark that somebody means who presses on a point of a page. Those of lines right above and below reach there, too. */
export function pressedOf(remarks: readonly ShownRemark[], x: number, y: number): ShownRemark | null {
  const distanceOf = ({ rects }: ShownRemark): number =>
    Math.min(
      ...rects.map(([left, top, right, bottom]) => {
        const down = Math.abs(y - (top + bottom) / 2) - (bottom - top) / 3;
        return Math.round(Math.max(left - x, x - right, 0) + Math.max(down, 0));
      }),
    );
  const least = Math.min(...remarks.map(distanceOf));
  return narrowest(remarks.filter((remark) => distanceOf(remark) === least));
}

/** People mark what pages say, and write what they think of it. Remarks that came with the file can go. */
export const pdfRemarks = methodsOf<CPDFDoc>()({
  takeAddedRemarks(remarks: readonly AddedRemark[]): void {
    this.addedRemarks = remarks;
    this.Redraw();
  },
  /** The library paints pages without those that are gone. */
  takeChangedRemarks(remarks: readonly ChangedRemark[]): void {
    const isGone = (list: readonly ChangedRemark[], one: ChangedRemark): boolean =>
      list.find(isOf(one, one.place))?.text === null;
    const before = this.changedRemarks;
    this.changedRemarks = remarks;
    for (const one of new Set([...before, ...remarks])) {
      const isHidden = isGone(remarks, one);
      if (isHidden === isGone(before, one)) continue;
      this.library?.ask('hideNote', [one.file, one.index, one.place, isHidden]).catch(() => undefined);
      // Links are among them, too.
      this.links.delete(`${one.file}:${one.index}`);
      this.showAnew(one);
    }
  },

  setAddedRemarks(remarks: readonly AddedRemark[]): void {
    if (History.CanAddChanges()) History.Add(new CChangesPDFRemarks(this, this.addedRemarks, remarks));
    this.takeAddedRemarks(remarks);
  },
  setChangedRemarks(remarks: readonly ChangedRemark[]): void {
    if (History.CanAddChanges()) History.Add(new CChangesPDFChangedRemarks(this, this.changedRemarks, remarks));
    this.takeChangedRemarks(remarks);
  },

  addedRemarksOf(page: CPDFPage): AddedRemark[] {
    const id = page.GetId();
    const black = this.blackRectsOf(this.pdfPages.indexOf(page));
    return this.addedRemarks.filter(
      ({ pageId, rects }) => pageId === id && !rects.some((rect) => black.some((area) => overlaps(rect, area))),
    );
  },
  /** All that is said on a page, whoever has said it. */
  remarksOf(index: number): ShownRemark[] {
    const page = this.pdfPages[index];
    if (!page) return [];
    const { source } = page;
    const known = (source && this.remarks.get(`${source.file}:${source.index}`)) ?? [];
    const left = known.flatMap((remark): ShownRemark[] => {
      const changed = source && this.changedRemarks.find(isOf(source, remark.place));
      if (!changed) return [{ ...remark, page }];
      const { text = remark.text, answers = [] } = changed;
      if (text === null) return [];
      const answered = answers.map((answer): ShownRemark => {
        const said = tellRemark(answer.author, answer.text);
        return { ...remark, ...answer, page, place: -1, answered: remark.place, said, answer };
      });
      return [{ ...remark, page, text, said: tellRemark(remark.author, text) }, ...answered];
    });
    const added = this.addedRemarksOf(page).map((remark): ShownRemark => {
      const { rects, text, author } = remark;
      return { page, rects, place: -1, answered: -1, author, text, said: tellRemark(author, text), added: remark };
    });
    return [...left, ...added];
  },

  /** The remark about the selected words, or the one that was pressed last and is still there. */
  getCurrentRemark(): ShownRemark | null {
    const { pressedRemark: pressed, selection } = this;
    if (selection.isEmpty) {
      const shown = pressed ? this.remarksOf(this.pdfPages.indexOf(pressed.page)) : [];
      const isPressed = ({ place, added, answer }: ShownRemark): boolean =>
        place === pressed!.place && added === pressed!.added && answer === pressed!.answer;
      return shown.find(isPressed) ?? null;
    }
    const [first = -1, last] = selection.pages ?? [];
    const selected = first === last ? selection.getRects(first) : [];
    return narrowest(this.remarksOf(first).filter(({ rects }) => areRemarked(selected, rects)));
  },

  /**
   * Says something about the selected words, says it otherwise, or answers what another has said there; null takes the remark
   * away, with the answers to it.
   */
  changeRemark(text: string | null, author: string): void {
    const current = this.getCurrentRemark();
    const [first, last] = this.selection.pages ?? [0, -1];
    const time = new Date().toISOString();
    const added = (current ? [] : this.pdfPages.slice(first, last + 1)).flatMap((page, at): AddedRemark[] => {
      const rects = beside(this.selection.getRects(first + at), this.blackRectsOf(first + at));
      return rects.length > 0 ? [{ pageId: page.GetId(), rects, text: text ?? '', author, time }] : [];
    });
    if (this.isReadOnly || (!current && added.length === 0)) return;
    this.changeDrawings(historydescription_Pdf_Remark, () => {
      if (current && !current.added) {
        this.changeKnownRemark(current, text, { author, time });
        return;
      }
      const own = current?.added;
      if (own && text !== null) added.push({ ...own, text, time });
      this.setAddedRemarks([...this.addedRemarks.filter((remark) => remark !== own), ...added]);
    });
    this.pressedRemark = null;
    this.leaveText();
  },
  /** The same for one that came with the file, or an answer to it. */
  changeKnownRemark(remark: ShownRemark, text: string | null, own: Omit<PdfAnswer, 'text'>): void {
    const { page, place, answered, answer } = remark;
    const { file, index } = page.source!;
    const changed = this.changedRemarks.filter(isOf({ file, index }));
    if (answer || (text !== null && remark.author !== own.author)) {
      if (!answer && !text) return;
      const to = answer ? answered : place;
      const known = changed.find(isOf({ file, index }, to)) ?? { file, index, place: to };
      const added = text ? [{ ...own, text }] : [];
      const answers = [...(known.answers ?? []).filter((one) => one !== answer), ...added];
      this.setChangedRemarks([...this.changedRemarks.filter((one) => one !== known), { ...known, answers }]);
      return;
    }
    this.changeNote(page, place, text);
  },
  /** Has an annotation of the file say something else; null takes it away, with the answers to it. */
  changeNote(page: CPDFPage, place: number, text: string | null): void {
    const { file, index } = page.source!;
    const changed = this.changedRemarks.filter(isOf({ file, index }));
    const places = new Set([place]);
    if (text === null) {
      const others = this.remarksOf(this.pdfPages.indexOf(page)).filter((other) => other.place >= 0);
      for (let before = 0; before < places.size; ) {
        before = places.size;
        for (const other of others) if (places.has(other.answered)) places.add(other.place);
      }
    }
    const now = Array.from(places, (one): ChangedRemark => {
      const { answers = [] } = changed.find(isOf({ file, index }, one)) ?? {};
      return { file, index, place: one, text, ...(text !== null && { answers }) };
    });
    const isKept = (one: ChangedRemark): boolean => !changed.includes(one) || !places.has(one.place);
    this.setChangedRemarks([...this.changedRemarks.filter(isKept), ...now]);
  },

  copyRemarks(from: CPDFPage, to: CPDFPage): void {
    const copies = this.addedRemarks.filter(({ pageId }) => pageId === from.GetId());
    if (copies.length > 0)
      this.setAddedRemarks([...this.addedRemarks, ...copies.map((remark) => ({ ...remark, pageId: to.GetId() }))]);
  },

  changedRemarksOf(source: PdfSource): ChangedRemark[] {
    return this.changedRemarks.filter(isOf(source));
  },
  /** They are known by their places: what goes does so at the end. */
  writeChangedRemarks(memory: CMemory, source: PdfSource): void {
    const changed = this.changedRemarksOf(source);
    for (const { place, text, answers = [] } of changed) {
      if (typeof text === 'string') {
        memory.WriteByte(PdfCommandType.setRemark);
        memory.WriteLong(place);
        memory.WriteString(text);
      }
      for (const answer of answers) {
        memory.WriteByte(PdfCommandType.answerRemark);
        memory.WriteLong(place);
        memory.WriteString(JSON.stringify(answer));
      }
    }
    const gone = changed.filter(({ text }) => text === null);
    if (gone.length === 0) return;
    memory.WriteByte(PdfCommandType.removeNotes);
    memory.WriteLong(gone.length);
    for (const { place } of gone) memory.WriteLong(place);
  },
  writeAddedRemarks(memory: CMemory, page: CPDFPage): void {
    for (const { pageId: _page, ...remark } of this.addedRemarksOf(page)) {
      memory.WriteByte(PdfCommandType.addRemark);
      memory.WriteString(JSON.stringify(remark));
    }
  },
});
