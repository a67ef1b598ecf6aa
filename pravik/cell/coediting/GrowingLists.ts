import { SpreadsheetTable } from '../../common/base/codes/binary/spreadsheetBinary.ts';
import { addPeople } from '../comments/CellComment.ts';
import type { CellXfs } from '../styles/CellXfs.ts';
import type { CTableStyle } from '../tables/CTableStyle.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import type { NewPlaces } from './formatPlaces.ts';
import type { ListsHead } from './stepHeads.ts';
import { bytesOfDxf, bytesOfTableStyle, dxfOf, tableStyleOf } from './travelValues.ts';

/** What lists have behind what everybody has. */
interface Tails {
  readonly formats: CellXfs[];
  readonly people: Uint8Array;
  readonly styles: CTableStyle[];
}
interface Lengths {
  formats: number;
  people: number;
  styles: number;
}

const none = new Uint8Array();

/**
 * Workbooks have lists that only grow, whatever is taken back: formats, which rules and tables name by their places, styles that
 * tables brought along, and the people who comment. Everybody has the same ones, and behind them what nobody else has yet.
 */
export class GrowingLists {
  /** So much everybody has. */
  private shared: Lengths;
  /** The same after each message that nobody has answered yet. */
  private sent: Lengths[] = [];

  constructor(private readonly workbook: Workbook) {
    this.shared = this.lengths;
  }

  private get lengths(): Lengths {
    const { aDxfs, TableStyles } = this.workbook;
    return { formats: aDxfs.length, people: this.peopleBytes.length, styles: TableStyles.added.length };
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
    const { aDxfs, TableStyles } = this.workbook;
    const all = this.peopleBytes;
    const known = this.sent.at(-1) ?? this.shared;
    // Their formats may be new, too.
    const styles = TableStyles.added.slice(known.styles).map((style) => bytesOfTableStyle(style, this.workbook));
    const formats = aDxfs.slice(known.formats).map(bytesOfDxf);
    const people = all.slice(known.people);
    return formats.length || people.length || styles.length ? { formats, people, styles } : null;
  }
  onSent(): void {
    this.sent.push(this.lengths);
  }
  onAccepted(): void {
    this.shared = this.sent.shift() ?? this.shared;
  }
  onRefused(): void {
    this.sent = [];
  }

  /** Leaves what everybody has. Answers the rest. */
  takeOwn(): Tails {
    const { aDxfs, TableStyles } = this.workbook;
    const own = {
      formats: aDxfs.splice(this.shared.formats),
      people: this.peopleBytes.slice(this.shared.people),
      styles: TableStyles.takeAdded(this.shared.styles),
    };
    if (own.people.length) this.peopleBytes = this.peopleBytes.slice(0, this.shared.people);
    return own;
  }
  addForeign({ formats, people, styles = [] }: ListsHead): void {
    const { aDxfs, TableStyles } = this.workbook;
    aDxfs.push(...formats.map(dxfOf));
    for (const style of styles) TableStyles.add(tableStyleOf(style, aDxfs));
    addPeople(this.workbook, people);
  }
  /** Answers what own things are called by now. */
  putOwnBack({ formats, people, styles }: Tails, isRestShared: boolean): NewPlaces {
    const first = this.shared.formats;
    const step = this.workbook.aDxfs.length - first;
    if (isRestShared) this.shared = this.lengths;
    this.workbook.aDxfs.push(...formats);
    // Others may have brought another one of the same name.
    const names = new Map<string, string>();
    for (const style of styles) {
      const name = this.workbook.TableStyles.adopt(style);
      if (name !== style.name) names.set(style.name!, name);
    }
    addPeople(this.workbook, people);
    return { first, step, names };
  }
}
