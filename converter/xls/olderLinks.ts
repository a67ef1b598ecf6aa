import type { NamedBook } from './Book.ts';
import type { Cursor } from './Cursor.ts';
import { readKnownCells } from './otherBooks.ts';

/** A sheet that formulas of older files call by a number. */
interface LinkedSheet {
  readonly name: string;
  /** The other workbook that it is in. */
  readonly book?: NamedBook;
}

/** Before the name of a sheet in the same file. */
const ownSheet = '\x03';

/** In older files each sheet has a list of its own of the sheets that its formulas read from, and names have another. */
export class OlderLinks {
  private readonly common: LinkedSheet[] = [];
  private ofSheet: LinkedSheet[] | undefined;

  constructor(
    private readonly books: NamedBook[],
    private readonly decodeAddress: (text: string) => string,
  ) {}

  startSheet(): void {
    this.ofSheet = [];
  }

  /** What follows is for the whole workbook again. */
  endSheets(): void {
    this.ofSheet = undefined;
  }

  read(body: Cursor): void {
    const text = body.text(1);
    const [, folder, file, name = ''] = /^(.*)\[(.+)\](.*)$/s.exec(this.decodeAddress(text)) ?? [];
    const list = this.ofSheet ?? this.common;
    if (file === undefined) list.push({ name: text.startsWith(ownSheet) ? text.slice(1) : '' });
    else list.push({ name, book: this.bookAt(`${folder}${file}`, name) });
  }

  private bookAt(address: string, sheet: string): NamedBook {
    let book = this.books.find((one) => one.address === address);
    if (!book) this.books.push((book = { kind: 'file', address, sheets: [], names: [], known: new Map() }));
    if (!book.sheets.includes(sheet)) book.sheets.push(sheet);
    return book;
  }

  /** Reads cells of the last sheet as they were last. */
  readCells(body: Cursor): void {
    const { book, name } = (this.ofSheet ?? this.common).at(-1) ?? {};
    if (!book) return;
    const sheet = book.sheets.indexOf(name!);
    const cells = book.known.get(sheet) ?? new Map();
    book.known.set(sheet, cells);
    readKnownCells(body, cells);
  }

  /** @param number counts from 1 on */
  find(number: number): LinkedSheet {
    const found = (this.ofSheet?.length ? this.ofSheet : this.common)[number - 1];
    if (!found?.name) throw new RangeError('a reference to no sheet');
    return found;
  }
}
