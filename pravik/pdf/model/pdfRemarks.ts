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
import { type PdfNewRemark, type PdfRect, type PdfRemark, tellRemark } from '../library/types.ts';
import type { PdfSource } from '../view/PdfPictures.ts';
import type { CPDFDoc } from './CPDFDoc.ts';
import type { CPDFPage } from './CPDFPage.ts';
import { overlaps } from './pdfRedacts.ts';

/** Words that somebody has marked on a page, and what he says of them. */
export interface AddedRemark extends PdfNewRemark {
  readonly pageId: string;
}

/** A remark that came with the file: what it says now, and who says it. Without a text it is gone. */
export interface ChangedRemark extends PdfSource {
  readonly place: number;
  readonly text: string | null;
  readonly author: string;
}

/** A remark as it stands now, on a page that may move. */
export interface ShownRemark extends PdfRemark {
  readonly page: CPDFPage;
  readonly added?: AddedRemark;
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
    const left = known.flatMap((remark): ShownRemark | [] => {
      const changed = source && this.changedRemarks.find(isOf(source, remark.place));
      if (!changed) return { ...remark, page };
      const { text, author } = changed;
      return text === null ? [] : { ...remark, page, text, said: tellRemark(author, text) };
    });
    const added = this.addedRemarksOf(page).map((remark): ShownRemark => {
      const { rects, text, author } = remark;
      return { page, rects, place: -1, answered: -1, text, said: tellRemark(author, text), added: remark };
    });
    return [...left, ...added];
  },

  /** The remark about the selected words, or the one that was pressed last and is still there. */
  getCurrentRemark(): ShownRemark | null {
    const { pressedRemark: pressed, selection } = this;
    if (selection.isEmpty) {
      const shown = pressed ? this.remarksOf(this.pdfPages.indexOf(pressed.page)) : [];
      return shown.find(({ place, added }) => place === pressed!.place && added === pressed!.added) ?? null;
    }
    const [first = -1, last] = selection.pages ?? [];
    const selected = first === last ? selection.getRects(first) : [];
    const isSelected = (rect: PdfRect): boolean => selected.some((one) => overlaps(one, rect));
    return this.remarksOf(first).findLast(({ rects }) => rects.some(isSelected)) ?? null;
  },

  /** Says something about the selected words, or says it otherwise; null takes the remark away, with the answers to it. */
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
        this.changeKnownRemark(current, text, author);
        return;
      }
      const own = current?.added;
      if (own && text !== null) added.push({ ...own, text, time });
      this.setAddedRemarks([...this.addedRemarks.filter((remark) => remark !== own), ...added]);
    });
    this.pressedRemark = null;
    this.leaveText();
  },
  /** The same for one that came with the file. */
  changeKnownRemark({ page, place }: Pick<ShownRemark, 'page' | 'place'>, text: string | null, author: string): void {
    const { file, index } = page.source!;
    const places = new Set([place]);
    if (text === null) {
      const others = this.remarksOf(this.pdfPages.indexOf(page));
      for (let before = 0; before < places.size; ) {
        before = places.size;
        for (const other of others) if (places.has(other.answered)) places.add(other.place);
      }
    }
    const kept = this.changedRemarks.filter((remark) => !isOf({ file, index })(remark) || !places.has(remark.place));
    this.setChangedRemarks([...kept, ...Array.from(places, (one) => ({ file, index, place: one, text, author }))]);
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
    for (const { place, text, author } of changed) {
      if (text === null) continue;
      memory.WriteByte(PdfCommandType.setRemark);
      memory.WriteLong(place);
      memory.WriteString(text);
      memory.WriteString(author);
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
