/*
 * Carries form controls through the clipboard together with the drawings that show them. On
 * copying, each selected control adds a record to the slide payload with its place among the
 * drawings and its bytes, and charts add the cells they show. On reading, the records are taken
 * out again, and on pasting, a drawing whose place a record names comes back as a control while
 * the rest go the way of ordinary shapes. The place is the only tie between a control and its
 * drawing, so the order of the drawings has to stay the same from copying to pasting.
 */
import { c_oSerControlTypes as T } from '../../common/base/codes/binary/spreadsheetSheet.ts';
import { CMemory } from '../../common/base/memory/CMemory.ts';
import { items } from '../../common/base/memory/itemFraming.ts';
import { keptOf } from '../../common/base/records/keptItems.ts';
import { ExecuteNoHistory } from '../../common/history/ExecuteNoHistory.ts';
import { BinaryPPTYLoader } from '../../common/shapes/binary/BinaryPPTYLoader.ts';
import type { CBinaryFileWriter } from '../../common/shapes/binary/CBinaryFileWriter.ts';
import { chartsAmong, workbookSection } from '../../exchange/clipboard/chartWorkbook.ts';
import { PasteProcessor } from '../../exchange/clipboard/PasteProcessor.ts';
import type { DrawingCopyObject } from '../../exchange/clipboard/slides/DrawingCopyObject.ts';
import { SlideDrawingsCopier } from '../../exchange/clipboard/slides/SlideDrawingsCopier.ts';
import { type PayloadSection, readSlidePayload, skipRecord } from '../../exchange/clipboard/slides/slidePayload.ts';
import type { kwe_spreadsheet_api } from '../api/kwe_spreadsheet_api.ts';
import { readControl, writeControl } from '../binary/controlItems.ts';
import { cellsOfCharts } from '../charts/cellsOfCharts.ts';
import { keepForeignData } from '../charts/foreignChart.ts';
import { dropHiddenSeries, replaceNames } from '../charts/refreshCharts.ts';
import { carryLinks } from '../drawings/linkedTexts.ts';
import { sheetHistory } from '../history/SpreadsheetHistory.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import type { SheetControl } from './SheetControl.ts';

/**
 * Written by getOwnSections and looked up by readCopied, which find each other only through this
 * name.
 */
const section = 'Controls';

/** A control among copied drawings: its place there, and its bytes. */
export interface CopiedControl {
  /**
   * Counts from 0 in the drawings of the copier; on pasting it is used as the place in the plain
   * copies.
   */
  readonly index: number;
  readonly bytes: Uint8Array;
}

/** In another workbook, the cells of a control are others: it has its value and its entries itself there. */
function withoutCells(control: SheetControl): Uint8Array {
  const { bytes, entries, checked, value, chosen, isMultiple } = control;
  const list = new CMemory(true);
  list.Init(256);
  for (const entry of entries) items.text(list, T.Item, entry);
  const values = readControl(bytes);
  // The old entry list goes out before the present one is added, otherwise entries would stand
  // there twice. Without entries no list is written.
  const kept = keptOf(values).filter(({ item }) => item !== T.ItemLst);
  if (entries.length) kept.push({ item: T.ItemLst, bytes: list.GetDataUint8().slice() });
  // The file counts entries from 1 and chosen counts from 0, so chosen [2] becomes sel 3, and no
  // choice becomes null. With multiple choice nothing is set here, and sel stays as it was read.
  const own = isMultiple ? {} : { sel: chosen.length ? chosen[0]! + 1 : null };
  // What is named here replaces what was read from the bytes; all other values go on unchanged.
  return writeControl(Object.assign(values, { fmlaLink: null, fmlaRange: null, checked, val: value, kept, ...own }));
}

/** Copies drawings of a sheet, among them controls. Other editors take these for shapes. */
export class SheetDrawingsCopier extends SlideDrawingsCopier {
  selectedControls: readonly SheetControl[] = [];

  /** The controls as they are for their own workbook. */
  get controls(): CopiedControl[] {
    return this.copyControls(({ bytes }) => bytes);
  }
  private copyControls(bytesOf: (control: SheetControl) => Uint8Array): CopiedControl[] {
    return this.selectedControls.flatMap((control) => {
      // Compared by identity, so this needs the very object of the control and not a copy of it. A
      // control whose drawing isn't among the copied ones is left out.
      const index = this.drawings.findIndex((drawing) => drawing === control.graphicObject);
      return index >= 0 ? [{ index, bytes: bytesOf(control) }] : [];
    });
  }

  override getAgain(): (processor: PasteProcessor) => void {
    // Looked up at once and not in the answered function, so a later paste still knows the sheet
    // the drawings were on when this was called.
    const sheet = (this.drawings[0]?.worksheet as Worksheet | null | undefined) ?? null;
    const paste = super.getAgain();
    return (processor) => {
      // Has to come before the paste, since insertDrawings reads the source to carry links over.
      if (processor instanceof SheetPasteProcessor) processor.source = sheet;
      paste(processor);
    };
  }

  protected override copyForOthers(isOwnLook: boolean): DrawingCopyObject[] {
    const copies = super.copyForOthers(isOwnLook);
    const sheet = this.drawings[0]?.worksheet as Worksheet | null | undefined;
    const run = (): void => {
      if (!sheet) return;
      for (const chart of chartsAmong(copies.map(({ Drawing }) => Drawing))) {
        dropHiddenSeries(chart, sheet);
        replaceNames(chart, sheet);
      }
    };
    // The changes are to the copies alone, so they are made outside the history and copying adds
    // no step to undo.
    ExecuteNoHistory(run, null, []);
    return copies;
  }

  protected override getOwnSections(): PayloadSection[] {
    // A record holds the place first and the bytes of the control after it; readCopied relies on
    // this order.
    const records = this.copyControls(withoutCells).map(
      ({ index, bytes }) =>
        (writer: CBinaryFileWriter): void =>
          writer.WriteRecord1(0, bytes, () => {
            writer.WriteULong(index);
            writer.WriteBuffer(bytes);
          }),
    );
    const workbook = this.copyWorkbook();
    return [...(records.length ? [{ name: section, records }] : []), ...(workbook ? [workbookSection(workbook)] : [])];
  }

  /** The cells that copied charts show. The rest of their workbook may not be for those who get the text or the slides. */
  private copyWorkbook(): Uint8Array | null {
    const charts = [...chartsAmong(this.drawings)];
    // The sheet of the first chart stands for all of them. Without charts, or without a sheet, no
    // workbook is added.
    const sheet = charts[0]?.worksheet as Worksheet | null | undefined;
    return sheet ? cellsOfCharts(charts, sheet) : null;
  }
}

/** The controls in copied data of slides. Without drawings it is text, or whole slides. */
export function readCopied(data: string): {
  readonly hasDrawings: boolean;
  readonly hasSeveralSlides: boolean;
  readonly controls: readonly CopiedControl[];
} {
  let hasDrawings = false;
  let slideCount = 0;
  const controls: CopiedControl[] = [];
  readSlidePayload(data, new BinaryPPTYLoader(), () => ({
    Drawings(from) {
      hasDrawings = true;
      skipRecord(from);
    },
    SlideObjects(from) {
      slideCount++;
      skipRecord(from);
    },
    [section]({ stream }) {
      stream.Skip2(1);
      // The length has to be read before cur, as reading moves cur. With cur at 10 and a length of
      // 24, cur becomes 14 and end 38; the place takes 4 bytes, and the control has the 20 from 18
      // on.
      const end = stream.GetULong() + stream.cur;
      const index = stream.GetULong();
      controls.push({ index, bytes: stream.data.slice(stream.cur, end) });
      // Slicing doesn't move the stream, so it is put behind the record by hand.
      stream.Seek2(end);
    },
  }));
  return { hasDrawings, hasSeveralSlides: slideCount > 1, controls };
}

/** Pastes drawings, and those that were controls as such. */
export class SheetPasteProcessor extends PasteProcessor {
  override readonly isOfSheet = true;
  /** The sheet from which the drawings come, if it is known here. */
  source: Worksheet | null = null;

  constructor(
    private readonly sheetApi: kwe_spreadsheet_api,
    private readonly controls: readonly CopiedControl[] = [],
  ) {
    super(sheetApi, sheetApi.view.objectRender.texts);
  }

  override prepareAll(...[images, makeParts, insert]: Parameters<PasteProcessor['prepareAll']>): void {
    // Wraps the making of the parts, so that charts are seen to before the base class gets them.
    const makeOwn = (): ReturnType<typeof makeParts> => {
      const parts = makeParts();
      const { sheet } = this.sheetApi.view;
      for (const chart of chartsAmong(parts.drawings.map(({ Drawing }) => Drawing)))
        if (sheet) keepForeignData(chart, sheet);
      return parts;
    };
    super.prepareAll(images, makeOwn, insert);
  }

  override insertDrawings(plain: readonly DrawingCopyObject[], own: readonly DrawingCopyObject[]): void {
    const { controls, sheetApi, source } = this;
    const copies = [...plain, ...own].map(({ Drawing }) => Drawing);
    carryLinks(copies, source, sheetApi.view.sheet);
    // The same places are used to filter both lists, so plain and own must run in parallel.
    const isShape = (_drawing: DrawingCopyObject, place: number): boolean =>
      !controls.some(({ index }) => index === place);
    const shapes = plain.filter(isShape);
    if (shapes.length) super.insertDrawings(shapes, own.filter(isShape));
    let [first] = shapes;
    for (const { index, bytes } of controls) {
      const copied = plain[index]!;
      // Joins the step before it, so shapes and controls are undone together. With nothing
      // inserted yet there is nothing to join.
      if (first) sheetHistory().JoinNextPoint();
      // Controls keep their distance from the first pasted drawing: with that at 10, 20 and this
      // one at 35, 50, the offset is 25, 30. If no shape came before, the first control gets no
      // offset and becomes the one that later ones are measured from.
      sheetApi.pasteControl(bytes, first && { x: copied.X - first.X, y: copied.Y - first.Y });
      first ??= copied;
    }
  }
}
