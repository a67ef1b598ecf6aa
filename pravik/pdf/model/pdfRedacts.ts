/*
 * Keeps two lists for the document: marks, which are only planned, and applied redacts, whose
 * rectangles are painted black. Both are replaced as a whole and not changed in place: a set
 * method records the old and the new list in the history, then hands over to the take method,
 * which stores the list and redraws. Entries name their page by its id, so they stay with it when
 * its index changes. An entry stands either for areas or for a single thing, such as a note or a
 * drawing, and its redactId tells which. applyRedacts turns marks into applied redacts and removes
 * what they hit, within one change.
 */
import {
  historydescription_Pdf_ApplyRedacts,
  historydescription_Pdf_MarkArea,
} from '../../common/base/codes/historyDescriptions.ts';
import {
  historyitem_PdfDocument_Marks,
  historyitem_PdfDocument_Redacts,
} from '../../common/base/codes/historyItems.ts';
import { History } from '../../common/base/globals.ts';
import { newGuid } from '../../common/base/ids/newGuid.ts';
import type { CMemory } from '../../common/base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { FieldKind } from '../../common/base/records/record.ts';
import { g_dKoef_pt_to_mm } from '../../common/base/units.ts';
import { propertyChange } from '../../common/history/changes/CChangesBaseProperty.ts';
import type { PdfRect } from '../library/types.ts';
import { type MarkedThing, nameOfThing, thingOfName } from '../save/markedThings.ts';
import type { AppliedRedact } from '../save/writePageRedactsInfo.ts';
import type { CPDFDoc } from './CPDFDoc.ts';
import type { CPDFPage } from './CPDFPage.ts';

/**
 * Marks and applied redacts have the same form, so applying needs no conversion.
 */
type Redacts = readonly AppliedRedact[];

/**
 * Sharing the list as its own copy and comparing by identity work only because a change makes a
 * new array. Pushing into a list would alter the recorded states, too.
 */
const redactList: FieldKind<Redacts> = {
  copy: (list) => list,
  isEqual: (one, other) => one === other,
  write(writer: CMemory, list) {
    writer.WriteLong(list.length);
    for (const { pageId, redactId, quads, binary } of list) {
      writer.WriteString2(pageId);
      writer.WriteString2(redactId);
      // Counts numbers, not quadrilaterals: one rectangle writes 8.
      writer.WriteLong(quads.length);
      for (const value of quads) writer.WriteDouble(value);
      writer.WriteLong(binary.length);
      writer.WriteBuffer(binary);
    }
  },
  // The properties are read in the order they stand here, which has to be the order of write.
  read: (reader: FT_Stream2) =>
    Array.from({ length: reader.GetLong() }, () => ({
      pageId: reader.GetString2(),
      redactId: reader.GetString2(),
      quads: Array.from({ length: reader.GetLong() }, () => reader.GetDouble()),
      binary: reader.GetBuffer(reader.GetLong()),
    })),
};

const CChangesPDFMarks = propertyChange(
  historyitem_PdfDocument_Marks,
  redactList,
  (document: CPDFDoc, list) => document.takeMarks(list ?? []),
  { noLayout: true },
);
const CChangesPDFRedacts = propertyChange(
  historyitem_PdfDocument_Redacts,
  redactList,
  (document: CPDFDoc, list) => document.takeRedacts(list ?? []),
  { noLayout: true },
);

/**
 * Shared by the marks that markPages makes, so its bytes must not be changed.
 */
const black = new Uint8Array(3);

/** The corners of a rectangle, one after the other. */
const quadOf = ([left, top, right, bottom]: PdfRect): number[] => [left, top, right, top, right, bottom, left, bottom];

/** The rectangles of quadrilaterals. */
export const rectsOf = ({ quads }: Pick<AppliedRedact, 'quads'>): PdfRect[] =>
  Array.from({ length: quads.length / 8 }, (_, index) => {
    // Smallest and largest values are taken, so the order of the corners doesn't matter: 10,20,
    // 50,20, 50,32, 10,32 gives [10, 20, 50, 32]. Empty quads give no rectangles, which
    // applyRedacts relies on for things.
    const xs = [0, 2, 4, 6].map((at) => quads[8 * index + at]!);
    const ys = [1, 3, 5, 7].map((at) => quads[8 * index + at]!);
    return [Math.min(...xs), Math.min(...ys), Math.max(...xs), Math.max(...ys)];
  });

/**
 * Rectangles that only touch don't overlap: [0, 0, 10, 10] and [10, 0, 20, 10] answer false, as 10
 * < 10 fails.
 */
export const overlaps = (one: PdfRect, other: PdfRect): boolean =>
  one[0] < other[2] && other[0] < one[2] && one[1] < other[3] && other[1] < one[3];

/** What is marked on a page: places, or a thing with its own. */
export type MarkedPlaces = readonly [page: number, rects: readonly PdfRect[], thing?: MarkedThing];

/** Areas are marked first. What was marked is blacked out as one step, and is gone from the file that is saved. */
export const pdfRedacts = methodsOf<CPDFDoc>()({
  // The history's changes come in here as well, so this must not record a change itself.
  takeMarks(marks: Redacts): void {
    this.redactMarks = marks;
    this.Redraw();
  },
  takeRedacts(redacts: Redacts): void {
    this.appliedRedactsData = redacts;
    this.Redraw();
  },

  // The change is recorded first, since takeMarks overwrites the old list that it needs.
  setMarks(marks: Redacts): void {
    if (History.CanAddChanges()) History.Add(new CChangesPDFMarks(this, this.redactMarks, marks));
    this.takeMarks(marks);
  },

  setRedacts(redacts: Redacts): void {
    if (History.CanAddChanges()) History.Add(new CChangesPDFRedacts(this, this.appliedRedactsData, redacts));
    this.takeRedacts(redacts);
  },

  // Gives a copied page the black areas of its model, under its own page id. Marks that are not
  // applied yet stay behind.
  copyRedacts(from: CPDFPage, to: CPDFPage): void {
    const pageId = to.GetId();
    const own = this.appliedRedactsData.filter((redact) => redact.pageId === from.GetId());
    const copies = own.map((redact) => ({ ...redact, pageId, redactId: newGuid() }));
    if (copies.length) this.setRedacts([...this.appliedRedactsData, ...copies]);
  },

  /** Marks areas of a page, in points. */
  markAreas(page: number, rects: readonly PdfRect[]): void {
    this.markPages([[page, rects]]);
  },
  // Each entry becomes one mark, however many rectangles it has: two of them make 16 numbers in
  // its quads. Entries without rectangles, or for a page that doesn't exist, are dropped.
  markPages(areas: readonly MarkedPlaces[]): void {
    const marks = areas.flatMap(([page, rects, thing]) => {
      const pageId = this.pdfPages[page]?.GetId();
      if (!pageId || !rects.length) return [];
      // The name of a thing serves as the id; thingOfName reads it back later, and answers null
      // for an area.
      const redactId = thing ? nameOfThing(thing) : newGuid();
      return [{ pageId, redactId, quads: rects.flatMap(quadOf), binary: black }];
    });
    // Returning here keeps a step that changes nothing out of the history.
    if (!marks.length || this.isReadOnly) return;
    this.changeDrawings(historydescription_Pdf_MarkArea, () => this.setMarks([...this.redactMarks, ...marks]));
  },

  /** Takes the mark under a point away, in millimetres on a page. Answers whether there was one. */
  removeMarkAt(x: number, y: number, page: number): boolean {
    // The point becomes a tiny square for overlaps. So a point exactly on a left or top edge hits
    // the mark, while one on a right or bottom edge misses it.
    const place: PdfRect = [
      x / g_dKoef_pt_to_mm,
      y / g_dKoef_pt_to_mm,
      x / g_dKoef_pt_to_mm + 0.01,
      y / g_dKoef_pt_to_mm + 0.01,
    ];
    const pageId = this.pdfPages[page]?.GetId();
    // Where marks lie over each other, the one added last goes first, with all its rectangles.
    const found = this.redactMarks.findLast(
      (mark) => mark.pageId === pageId && rectsOf(mark).some((rect) => overlaps(rect, place)),
    );
    if (!found) return false;
    this.changeDrawings(historydescription_Pdf_MarkArea, () =>
      this.setMarks(this.redactMarks.filter((mark) => mark !== found)),
    );
    return true;
  },

  /** The numbers of the pages that become pictures where what is marked is blacked out. */
  async pagesToPictures(): Promise<number[]> {
    const numbers: number[] = [];
    for (const [index, { source }] of this.pdfPages.entries()) {
      const areas = this.markedRectsOf(index);
      // Only areas count here, not things. Pages are asked about one after the other, and a failed
      // request counts as no.
      const isPicture =
        source && areas.length > 0 && this.library?.ask('needsPicture', [source.file, source.index, areas]);
      // People count pages from 1, so index 0 is reported as 1.
      if (isPicture && (await isPicture.catch(() => false))) numbers.push(index + 1);
    }
    return numbers;
  },
  /** What is going to be black on a page, or the places of the things that go and leave no black. */
  markedRectsOf(page: number, areThings = false): PdfRect[] {
    const pageId = this.pdfPages[page]?.GetId();
    // Comparing the two booleans picks one kind: with areThings false, only marks whose id names
    // no thing remain.
    const isWanted = ({ redactId }: AppliedRedact): boolean => (thingOfName(redactId) !== null) === areThings;
    return this.redactMarks.filter((mark) => mark.pageId === pageId && isWanted(mark)).flatMap(rectsOf);
  },

  /** Blacks out what is marked: fields and drawings that people have added there go, too. */
  applyRedacts(): void {
    // The list is held here because setMarks([]) empties the document's own before the loop below
    // needs it.
    const { redactMarks: marks } = this;
    if (!marks.length || this.isReadOnly) return;
    this.leaveText();
    this.changeDrawings(historydescription_Pdf_ApplyRedacts, () => {
      // Of a thing, only what was found in it is kept, to be forgotten elsewhere in the file.
      const applied = marks.map((mark) => (thingOfName(mark.redactId) ? { ...mark, quads: [] } : mark));
      this.setRedacts([...this.appliedRedactsData, ...applied]);
      this.setMarks([]);
      for (const [index, page] of this.pdfPages.entries()) {
        const own = marks.filter(({ pageId }) => pageId === page.GetId());
        // For an area the name gives null, and removeThing then does nothing.
        for (const mark of own) this.removeThing(page, thingOfName(mark.redactId));
        const rects = own.filter((mark) => !thingOfName(mark.redactId)).flatMap(rectsOf);
        if (!rects.length) continue;
        // Touching a field is enough to empty it entirely, and the widgets found under its full
        // name are emptied with it, wherever they are.
        for (const field of this.fieldsOfPage(index))
          if (rects.some((rect) => overlaps(rect, field.record!.rect)))
            for (const widget of this.GetAllWidgets(field.GetFullName())) widget.SetValue('');
        // Goes through a copy, since removing drawings from the list while walking it could skip
        // some.
        for (const drawing of [...page.cSld.spTree]) {
          const { x, y, extX, extY } = drawing.getFrame();
          // Frames are in millimetres, redacts in points: a drawing that starts at 25.4 mm starts
          // at 72 points.
          const frame = [x, y, x + extX, y + extY].map((value) => value / g_dKoef_pt_to_mm) as unknown as PdfRect;
          if (rects.some((rect) => overlaps(rect, frame))) page.removeDrawing(drawing);
        }
      }
    });
  },

  // What key means depends on the kind: the place of a note in the file, the time of a remark, or
  // the id of a drawing.
  removeThing(page: CPDFPage, thing: MarkedThing | null): void {
    const { kind, key } = thing ?? {};
    if (kind === 'note') this.changeNote(page, Number(key), null);
    if (kind === 'remark') {
      // The time may belong to a remark added here or to an answer to one from the file, so both
      // are looked through.
      this.setAddedRemarks(this.addedRemarks.filter(({ pageId, time }) => pageId !== page.GetId() || time !== key));
      for (const remark of this.remarksOf(this.pdfPages.indexOf(page)))
        if (remark.answer && remark.answer.time === key) this.changeKnownRemark(remark, null, remark.answer);
    }
    const drawing = kind === 'drawing' && page.cSld.spTree.find((one) => one.GetId() === key);
    if (drawing) page.removeDrawing(drawing);
  },

  /** What is blacked out on a page, in points. */
  blackRectsOf(page: number): PdfRect[] {
    // An index without a page leaves the id undefined, which matches no redact, so the answer is
    // empty.
    const pageId = this.pdfPages[page]?.GetId();
    return this.appliedRedactsData.filter((redact) => redact.pageId === pageId).flatMap(rectsOf);
  },
});
