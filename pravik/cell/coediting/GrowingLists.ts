import { SpreadsheetTable } from '../../common/base/codes/binary/spreadsheetBinary.ts';
import { addPeople } from '../comments/CellComment.ts';
import type { CellXfs } from '../styles/CellXfs.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import type { ListsHead } from './stepHeads.ts';
import { bytesOfDxf, dxfOf } from './travelValues.ts';

/** What lists have behind what everybody has. */
interface Tails {
  readonly formats: CellXfs[];
  readonly people: Uint8Array;
}

const none = new Uint8Array();

/**
 * Workbooks have lists that only grow, whatever is taken back: formats, which rules and tables name by their places, and the
 * people who comment. Everybody has the same ones, and behind them what nobody else has yet.
 */
export class GrowingLists {
  /** So much everybody has. */
  private formats: number;
  private people: number;
  /** The same after each message that nobody has answered yet. */
  private sent: { formats: number; people: number }[] = [];

  constructor(private readonly workbook: Workbook) {
    this.formats = workbook.aDxfs.length;
    this.people = this.peopleBytes.length;
  }

  private get peopleBytes(): Uint8Array {
    return this.workbook.keptTables.get(SpreadsheetTable.Persons) ?? none;
  }
  private set peopleBytes(bytes: Uint8Array) {
    if (bytes.length) this.workbook.keptTables.set(SpreadsheetTable.Persons, bytes);
    else this.workbook.keptTables.delete(SpreadsheetTable.Persons);
  }

  /** What others don't have yet; null where that is nothing. */
  getNews(): ListsHead | null {
    const { aDxfs } = this.workbook;
    const all = this.peopleBytes;
    const known = this.sent.at(-1) ?? { formats: this.formats, people: this.people };
    const formats = aDxfs.slice(known.formats).map(bytesOfDxf);
    const people = all.slice(known.people);
    return formats.length || people.length ? { formats, people } : null;
  }
  onSent(): void {
    this.sent.push({ formats: this.workbook.aDxfs.length, people: this.peopleBytes.length });
  }
  onAccepted(): void {
    Object.assign(this, this.sent.shift());
  }
  onRefused(): void {
    this.sent = [];
  }

  /** Leaves what everybody has. Answers the rest. */
  takeOwn(): Tails {
    const own = { formats: this.workbook.aDxfs.splice(this.formats), people: this.peopleBytes.slice(this.people) };
    if (own.people.length) this.peopleBytes = this.peopleBytes.slice(0, this.people);
    return own;
  }
  addForeign({ formats, people }: ListsHead): void {
    this.workbook.aDxfs.push(...formats.map(dxfOf));
    addPeople(this.workbook, people);
  }
  /** Answers from which place on own formats are further on now, and by how much. */
  putOwnBack({ formats, people }: Tails, isRestShared: boolean): { first: number; step: number } {
    const first = this.formats;
    const step = this.workbook.aDxfs.length - first;
    if (isRestShared) {
      this.formats += step;
      this.people = this.peopleBytes.length;
    }
    this.workbook.aDxfs.push(...formats);
    addPeople(this.workbook, people);
    return { first, step };
  }
}
