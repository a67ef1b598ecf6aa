import { CellError, CellFlags, ECellFormulaType, XLSB } from '#pravik/common/base/codes/binary/spreadsheetBinary.ts';
import { columnName } from '#pravik/common/base/columnNames.ts';
import type { CMemory } from '#pravik/common/base/memory/CMemory.ts';
import type { FT_Stream2 } from '#pravik/common/base/memory/FT_Stream2.ts';
import { signOfLife } from '#pravik/common/base/signOfLife.ts';
import { escapeXml } from '../../xml/escapeXml.ts';
import { writeEscapes } from '../strings.ts';
import { columnLimit, rowLimit } from './references.ts';

/** Older programs know no others: files say "#VALUE!" for these, and name them beside that. */
const lastError = CellError['#GETTING_DATA']!;
const errors = new Map(
  Object.entries(CellError)
    .filter(([, code]) => code <= lastError)
    .map(([name, code]) => [code, name]),
);

const kinds: readonly string[] = ['', ' t="array"', ' t="dataTable"', ' t="shared"'];
const flagNames: readonly (readonly [flag: number, name: string])[] = [
  [CellFlags.Aca, 'aca'],
  [CellFlags.Dt2D, 'dt2D'],
  [CellFlags.Dtr, 'dtr'],
  [CellFlags.Del1, 'del1'],
  [CellFlags.Del2, 'del2'],
];

/** Beside the number of a cell's format: how its text is read aloud stands above it. */
const shownReading = 1 << 24;

const textElement = (text: string): string => escapeXml(writeEscapes(text));

/** How many formats and shared texts there are. A cell that names others gets the first format, and no text. */
export interface CellLimits {
  formats: number;
  strings: number;
  /** Whether columns have formats. A cell without one says so there: some programs would give it that of its column. */
  hasColumnFormats?: boolean;
  /** Tells by which number a cell says what error it has, where that is a newer one. */
  errors: { numberOf(error: number): number };
}

/** Turns the cell records of a sheet into its rows. A row is put together as one text, which is the fastest way to write it. */
export class CellWriter {
  /** The range that has cells, counted from 0 on. */
  lastRow = -1;
  lastColumn = -1;
  private readonly stream: FT_Stream2;
  private readonly out: CMemory;
  private readonly limits: CellLimits;
  private row = -1;
  private name = '';
  private text = '';
  private isOpen = false;
  /** What a cell without a format has to say in its row. */
  private plain = '';

  constructor(stream: FT_Stream2, out: CMemory, limits: CellLimits) {
    this.stream = stream;
    this.out = out;
    this.limits = limits;
  }

  /** Reads the records at the stream's place. */
  write(): void {
    const { stream } = this;
    stream.XlsbReadRecordType();
    stream.XlsbSkipRecord();
    while (stream.cur < stream.size) {
      signOfLife();
      const type = stream.XlsbReadRecordType();
      const size = stream.XlsbReadRecordLength();
      const next = stream.cur + size;
      if (type === XLSB.rt_END_SHEET_DATA || next > stream.size) break;
      if (type === XLSB.rt_ROW_HDR) this.readRow();
      else if (type <= XLSB.rt_FMLA_ERROR) this.readCell(type, next);
      stream.Seek2(next);
    }
    this.endRow();
  }

  private endRow(): void {
    if (!this.isOpen) return;
    this.out.WriteXmlString(`${this.text}</row>`);
    this.text = '';
    this.isOpen = false;
  }

  private styleOf(format: number): string {
    return format > 0 && format < this.limits.formats ? ` s="${format}"` : '';
  }

  private readRow(): void {
    const { stream } = this;
    this.endRow();
    const row = stream.GetULong() & 0xfffff;
    const format = stream.GetULong();
    const height = stream.GetUShortLE() & 0x1fff;
    const edges = stream.GetUChar();
    const flags = stream.GetUChar();
    const hasReading = stream.GetUChar() & 1;
    // Rows of a file go downwards, each once.
    if (row >= rowLimit || row <= this.row) return;
    this.row = row;
    this.name = String(row + 1);
    let text = `<row r="${this.name}"`;
    // A row that is plain among columns with a format says so.
    if (flags & 64) text += `${this.styleOf(format) || ' s="0"'} customFormat="1"`;
    this.plain = flags & 64 || this.limits.hasColumnFormats ? ' s="0"' : '';
    if (height > 0 || flags & 32) text += ` ht="${height / 20}"`;
    if (flags & 16) text += ' hidden="1"';
    if (flags & 32) text += ' customHeight="1"';
    if (flags & 7) text += ` outlineLevel="${flags & 7}"`;
    if (flags & 8) text += ' collapsed="1"';
    if (edges & 1) text += ' thickTop="1"';
    if (edges & 2) text += ' thickBot="1"';
    if (hasReading) text += ' ph="1"';
    this.text = `${text}>`;
    this.isOpen = true;
  }

  private readCell(type: number, end: number): void {
    const { stream } = this;
    const column = stream.GetULong() & 0x3fff;
    const look = stream.GetULong();
    const format = look & 0xffffff;
    if (!this.isOpen || column >= columnLimit) return;
    let kind = '';
    let value = '';
    let error = 0;
    switch (type) {
      case XLSB.rt_CELL_REAL:
      case XLSB.rt_FMLA_NUM: {
        const number = stream.GetDoubleLE();
        if (Number.isFinite(number)) value = String(number);
        break;
      }
      case XLSB.rt_CELL_ISST: {
        const place = stream.GetULong();
        if (place >= this.limits.strings) break;
        kind = ' t="s"';
        value = String(place);
        break;
      }
      case XLSB.rt_CELL_ST:
      case XLSB.rt_FMLA_STRING:
        kind = ' t="str"';
        value = textElement(stream.GetString2());
        break;
      case XLSB.rt_CELL_BOOL:
      case XLSB.rt_FMLA_BOOL:
        kind = ' t="b"';
        value = stream.GetUChar() ? '1' : '0';
        break;
      case XLSB.rt_CELL_ERROR:
      case XLSB.rt_FMLA_ERROR:
        kind = ' t="e"';
        error = stream.GetUChar();
        value = errors.get(error) ?? '#VALUE!';
        break;
    }
    if (column > this.lastColumn) this.lastColumn = column;
    this.lastRow = this.row;
    let flags = 0;
    let formula = '';
    let isAlways = false;
    if (type >= XLSB.rt_FMLA_STRING) {
      isAlways = (stream.GetUShortLE() & 2) !== 0;
      stream.Skip2(8);
    }
    if (stream.cur + 2 <= end) {
      flags = stream.GetUShortLE();
      if (flags & CellFlags.Formula) formula = this.readFormula(flags, isAlways);
      if (flags & CellFlags.NoValue) value = '';
    }
    let cell = `<c r="${columnName(column)}${this.name}"${this.styleOf(format) || this.plain}${kind}`;
    let valueMetadata = 0;
    if (flags & CellFlags.Metadata) {
      const cellMetadata = stream.GetULong();
      valueMetadata = stream.GetULong();
      if (cellMetadata > 0) cell += ` cm="${cellMetadata}"`;
    }
    if (error > lastError) valueMetadata ||= this.limits.errors.numberOf(error);
    if (valueMetadata > 0) cell += ` vm="${valueMetadata}"`;
    if (look & shownReading) cell += ' ph="1"';
    if (formula === '' && value === '' && kind === '') this.text += `${cell}/>`;
    else if (value === '' && kind === '') this.text += `${cell}>${formula}</c>`;
    else this.text += `${cell}>${formula}<v>${value}</v></c>`;
  }

  private readFormula(flags: number, isAlways: boolean): string {
    const { stream } = this;
    const text = stream.GetString2();
    const kind = flags & CellFlags.Kind;
    let attributes = kinds[kind]!;
    const r1 = flags & CellFlags.R1 ? stream.GetString2() : undefined;
    const r2 = flags & CellFlags.R2 ? stream.GetString2() : undefined;
    if (flags & CellFlags.Ref) {
      const ref = stream.GetString2();
      // Only formulas of several cells have a range.
      if (kind !== ECellFormulaType.cellformulatypeNormal) attributes += ` ref="${escapeXml(ref)}"`;
    }
    for (const [flag, name] of flagNames) if (flags & flag) attributes += ` ${name}="1"`;
    if (r1 !== undefined) attributes += ` r1="${escapeXml(r1)}"`;
    if (r2 !== undefined) attributes += ` r2="${escapeXml(r2)}"`;
    if (isAlways) attributes += ' ca="1"';
    if (flags & CellFlags.Si) {
      const number = stream.GetULong();
      if (kind === ECellFormulaType.cellformulatypeShared) attributes += ` si="${number}"`;
    }
    if (flags & CellFlags.Bx) attributes += ' bx="1"';
    return text === '' ? `<f${attributes}/>` : `<f${attributes}>${textElement(text)}</f>`;
  }
}
