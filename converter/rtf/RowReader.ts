import { borderWords, ofLetters } from './properties.ts';
import type { Formatting, State } from './state.ts';
import { newCell, newRow, type RowDefinition } from './TableWriter.ts';
import { mostColumns } from './TextFlow.ts';

/** The reader of the groups in which rows and borders are described. */
interface Groups {
  readonly state: State;
  /** The borders around the pages of the present section. */
  readonly pageBorders: Record<string, Formatting>;
  sayOfText(word: string, value: number): void;
  atEnd(end: () => void): void;
  startDestination(name: string, end: () => void): void;
}

const edges = /^(tsbrdr\w+|clbrdr[tlbr]|cldgl[lu]|trbrdr[tlbrhv]|brdr([tlbr]|btw|bar)|box|pgbrdr[tlbr]|chbrdr)$/;
const cellWords =
  /^cl(vmgf|vmrg|mgf|mrg|vertal[tcb]|cbpat|cfpat|shdng|tx(lrtb|tbrl|btlr)v?|padf?[tlbr]|bg\w+|ftsWidth|wWidth|NoWrap|FitText|hidemark|(ins|del|mrgd)(auth|dttm)?|mrgdr|splitr?)$/;
const rowWords =
  /^(tr(left|gaph|hdr|rh|qc|qr|keep|autofit|ftsWidth|wWidth|(padd|spd)f?[tlbr]|c[bf]pat|shdng|bg\w+|auth|date)|ts|tbllk\w+|taprtl|rtlrow|tp(os|v|h)\w+|tdfrmtxt\w+)$/;

/** Reads what a file says of the next row and its cells, and the borders of everything. */
export class RowReader {
  row: RowDefinition = newRow();
  private cell = newCell();
  /** The borders whose look comes next. */
  private edge: { borders: Record<string, Formatting>; names: readonly string[] } | 'letters' | null = null;

  constructor(private readonly groups: Groups) {}

  private startEdge(name: string): void {
    // A style of tables has borders for the parts of a table, too, which rows say themselves.
    if (name === 'chbrdr' || name.startsWith('ts')) {
      this.edge = name === 'chbrdr' ? 'letters' : null;
      return;
    }
    const { state, pageBorders } = this.groups;
    let borders: Record<string, Formatting>;
    if (name.startsWith('tr')) borders = this.row.borders;
    else if (name.startsWith('cl')) borders = this.cell.borders;
    else if (name.startsWith('pg')) borders = pageBorders;
    else {
      borders = { ...state.borders };
      state.borders = borders;
    }
    const own = name.replace(/^cldgl/, 'clbrdrgdl');
    const names = name === 'box' ? ['brdrt', 'brdrl', 'brdrb', 'brdrr'] : [own];
    this.edge = { borders, names };
    for (const side of names) borders[side] = {};
  }

  onWord(name: string, value: number): boolean {
    if (edges.test(name)) this.startEdge(name);
    else if (borderWords.has(name)) {
      const { edge } = this;
      if (edge === 'letters') this.groups.sayOfText(ofLetters + name, value);
      else for (const side of edge?.names ?? []) edge!.borders[side] = { ...edge!.borders[side], [name]: value };
    } else if (name === 'trowd' || name === 'tsrowd') {
      this.row = newRow();
      this.cell = newCell();
    } else if (name === 'cellx') {
      if (this.row.cells.length < mostColumns) this.row.cells.push({ ...this.cell, right: value });
      this.cell = newCell();
    } else if (name === 'oldtprops') {
      const { row, cell } = this;
      Object.assign(this, { row: newRow(), cell: newCell() });
      this.groups.startDestination('former', () => {
        row.former = this.row;
        Object.assign(this, { row, cell });
      });
    } else if (name === 'nesttableprops') {
      // The row around is the same afterwards.
      const { row, cell } = this;
      this.groups.atEnd(() => Object.assign(this, { row, cell }));
    } else if (cellWords.test(name)) this.cell.look = { ...this.cell.look, [name]: value };
    else if (rowWords.test(name)) this.row.look = { ...this.row.look, [name]: value };
    else return false;
    return true;
  }
}
