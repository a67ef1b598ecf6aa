/*
 * Reads the table of shared texts into a workbook and writes a new one that holds just the texts
 * that were asked for. An entry is a plain string or a list of formatted pieces, and its reading,
 * if it has one, is kept apart in a map by the letters of the entry. For writing,
 * StringsForWrite.add must first be called for all texts, as it fills the entries that
 * writeSharedStrings then puts out in that order.
 */
import { c_oSerSharedStringTypes as T } from '../../common/base/codes/binary/spreadsheetBinary.ts';
import { closeItem, items } from '../../common/base/memory/itemFraming.ts';
import { keptText } from '../../common/base/records/keptItems.ts';
import type { ItemInput, ItemOutput } from '../../word/binary/ItemList.ts';
import { CMultiTextElem, getStringFromMultiText } from '../strings/CMultiTextElem.ts';
import type { SharedString } from '../strings/CSharedStrings.ts';
import { Font } from '../styles/Font.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import { nameFont } from './StyleTable.ts';
import { fontItems } from './styleItems.ts';

/** Reads the texts of a workbook. `indexMap` gets the place of each in the workbook's own table. */
export function readSharedStrings(input: ItemInput, length: number, workbook: Workbook, indexMap?: number[]): void {
  const { stream } = input;
  const entries: SharedString[] = [];
  const { readings } = workbook.sharedStrings;
  items.read(stream, length, (_si, size) => {
    let text = '';
    let reading = '';
    let pieces: CMultiTextElem[] | null = null;
    const handle = (item: number, itemSize: number): void => {
      if (item === T.Text) text += stream.GetString2LE(itemSize);
      else if (item === T.Run) {
        pieces ??= [];
        pieces.push(readRun(input, itemSize, workbook));
      }
    };
    items.read(stream, size, handle, (_item, itemSize) => {
      reading = stream.GetString2LE(itemSize);
    });
    // Readings are found by letters and not by place, so two entries with the same letters share
    // one, the last that was read.
    if (reading) readings.set(lettersOf(pieces ?? text), reading);
    // Pieces win over plain text where an entry has both. Empty entries are pushed too, so that
    // each keeps its place for indexMap.
    entries.push(pieces ?? text);
  });
  workbook.sharedStrings.initWithSharedStrings(entries, indexMap);
}

const lettersOf = (entry: SharedString): string => (typeof entry === 'string' ? entry : getStringFromMultiText(entry));

function readRun(input: ItemInput, length: number, workbook: Workbook): CMultiTextElem {
  const { stream } = input;
  const piece = new CMultiTextElem();
  items.read(stream, length, (item, size) => {
    if (item === T.Text) piece.text = stream.GetString2LE(size);
    else if (item === T.RPr) {
      piece.format = fontItems.read(input, size, new Font());
      nameFont(piece.format, workbook);
    }
  });
  return piece;
}

/** Gives the texts that cells name their places in the file. */
export class StringsForWrite {
  readonly entries: SharedString[] = [];
  readonly readings: ReadonlyMap<string, string>;
  private readonly places = new Map<number, number>();
  private readonly workbook: Workbook;

  constructor(workbook: Workbook) {
    this.workbook = workbook;
    this.readings = workbook.sharedStrings.readings;
  }

  add(index: number): number {
    let place = this.places.get(index);
    if (place === undefined) {
      // Push answers the new length, so the place is that less 1: asking for 7, 3, 7 gives 0, 1,
      // 0. A text that is not found becomes an empty one, so its cell still has a valid place.
      place = this.entries.push(this.workbook.sharedStrings.get(index) ?? '') - 1;
      this.places.set(index, place);
    }
    return place;
  }
}

export function writeSharedStrings(out: ItemOutput, { entries, readings }: StringsForWrite): void {
  const { memory } = out;
  for (const entry of entries) {
    const si = items.open(memory, T.Si);
    if (typeof entry === 'string') items.text(memory, T.Text, entry);
    else {
      for (const { text, format } of entry) {
        const run = items.open(memory, T.Run);
        if (format) {
          const font = items.open(memory, T.RPr);
          fontItems.write(out, format);
          closeItem(memory, font);
        }
        if (text !== null) items.text(memory, T.Text, text);
        closeItem(memory, run);
      }
    }
    // With no readings at all, the letters of each entry need not be put together.
    const reading = readings.size > 0 && readings.get(lettersOf(entry));
    if (reading) items.text(memory, keptText, reading);
    closeItem(memory, si);
  }
}
