import { CellError, CellFlags, ECellFormulaType, XLSB } from '#pravik/common/base/codes/binary/spreadsheetBinary.ts';
import type { CMemory } from '#pravik/common/base/memory/CMemory.ts';
import { decodeLetters } from '#pravik/common/xml/entities.ts';
import { readEscapes, readFormula } from '../strings.ts';
import { CellRecords } from './CellRecords.ts';
import { serialDate } from './dates.ts';
import { columnLimit, rowLimit } from './references.ts';
import { TagReader } from './TagReader.ts';

/** The texts that cells share. */
export interface CellStrings {
  readonly count: number;
  /** The place of a text with formats of its own, given as the content of its element. */
  addRich(content: string): number;
  textAt(place: number): string;
}

const formulaKinds: Readonly<Record<string, number | undefined>> = {
  array: ECellFormulaType.cellformulatypeArray,
  dataTable: ECellFormulaType.cellformulatypeDataTable,
  shared: ECellFormulaType.cellformulatypeShared,
};
const formulaFlags: Readonly<Record<string, number | undefined>> = {
  aca: CellFlags.Aca,
  bx: CellFlags.Bx,
  del1: CellFlags.Del1,
  del2: CellFlags.Del2,
  dt2D: CellFlags.Dt2D,
  dtr: CellFlags.Dtr,
};
const isCalculatedAlways = 2;

/** What the parts of a record behind the value take: flags, two numbers without a meaning, and flags again. */
const formulaSize = 12;
/** Flags and two places. */
const metadataSize = 10;
/** The longest height that a row header has room for, in twentieths of a point. */
const heightLimit = 0x1fff;

const slash = 0x2f;
const letterC = 0x63;
const letterE = 0x65;
const letterF = 0x66;
const letterI = 0x69;
const letterR = 0x72;
const letterS = 0x73;
const letterT = 0x74;
const letterV = 0x76;

/** Beside the number of a cell's format: how its text is read aloud stands above it. */
const shownReading = 1 << 24;

const Kind = { number: 0, boolean: 1, error: 2, shared: 3, text: 4, inline: 5, date: 6 } as const;
/** The kinds of values by the words of files. */
const kinds: Readonly<Record<string, number | undefined>> = {
  n: Kind.number,
  b: Kind.boolean,
  e: Kind.error,
  s: Kind.shared,
  str: Kind.text,
  inlineStr: Kind.inline,
  d: Kind.date,
};

/**
 * Turns the rows of a sheet into cell records. A sheet can have a million cells: this is plain code that makes no object for
 * any of them.
 */
export class CellReader {
  private readonly tags: TagReader;
  private readonly memory: CMemory;
  private readonly records: CellRecords;
  private readonly strings: CellStrings;
  private readonly errors: ReadonlyMap<number, number>;
  private readonly isFrom1904: boolean;
  private readonly areOthersHidden: boolean;

  /** Cells name texts that are not there. */
  hasLostText = false;
  /** The greatest number of a format that a cell or a row names. */
  lastStyle = 0;
  private row = -1;
  private column = -1;
  private style = 0;
  private kind: number = Kind.number;
  private cellMetadata = 0;
  private valueMetadata = 0;
  private value: string | undefined;
  /** The place of the cell's text among the shared ones, where reading has put it there. */
  private place = -1;

  private flags = 0;
  private isCalculatedAlways = false;
  private sharedFormula = -1;
  /** The formula and its further texts, in the order of the record. */
  private readonly texts: string[] = [''];

  /** The text is what stands in the element of the rows. Rows that it lacks may be hidden. */
  constructor(
    xml: string,
    prefix: string,
    memory: CMemory,
    strings: CellStrings,
    errors: ReadonlyMap<number, number>,
    isFrom1904: boolean,
    areOthersHidden: boolean,
  ) {
    this.tags = new TagReader(xml, prefix);
    this.memory = memory;
    this.records = new CellRecords(memory);
    this.strings = strings;
    this.errors = errors;
    this.isFrom1904 = isFrom1904;
    this.areOthersHidden = areOthersHidden;
  }

  /** Answers whether each element stood where it belongs. */
  write(): boolean {
    const { tags } = this;
    this.records.writeMark(false);
    let isInRow = false;
    /** How many rows are open: one at most. */
    let open = 0;
    while (tags.at < tags.xml.length) {
      if (!tags.nextTag(true)) {
        if (tags.at < tags.xml.length || tags.xml.endsWith('>')) open--;
        continue;
      }
      const code = tags.xml.charCodeAt(tags.nameFrom);
      const isShort = tags.nameTo - tags.nameFrom === 1;
      if (isShort && code === letterC) {
        if (open !== 1) tags.isMixedUp = true;
        this.readCell(isInRow);
      } else if (!isShort && code === letterR) {
        if (open !== 0) tags.isMixedUp = true;
        isInRow = this.readRow();
        open = tags.xml.charCodeAt(tags.at - 2) === slash ? 0 : 1;
      } else {
        // Nothing else stands there but extensions.
        if (isShort || code !== letterE) tags.isMixedUp = true;
        if (tags.openContent()) this.skipContent();
      }
    }
    this.records.writeMark(true);
    return !tags.isMixedUp && open === 0;
  }

  /** The row's number, where only its first cell tells it. */
  private rowOfNextCell(): number {
    const { xml, at } = this.tags;
    const found = /^[^<]*<[^<>]*\br=["'][A-Za-z]+(\d+)["']/.exec(xml.slice(at, at + 200));
    return found ? Number(found[1]) : -1;
  }

  /** Answers whether the row is one that a sheet can have. */
  private readRow(): boolean {
    const { tags } = this;
    let number = -1;
    let style = -1;
    let height = 0;
    let flags = 0;
    let edges = 0;
    let hasReading = 0;
    while (tags.nextAttribute()) {
      const length = tags.nameTo - tags.nameFrom;
      if (length === 1) {
        if (tags.xml.charCodeAt(tags.nameFrom) === letterR) number = tags.number;
        else style = tags.number;
        continue;
      }
      switch (tags.name) {
        case 'ht':
          height = Math.min(Math.max(Math.round(Number.parseFloat(tags.value) * 20) || 0, 0), heightLimit);
          break;
        case 'customHeight':
          if (tags.flag) flags |= 32;
          break;
        case 'customFormat':
          if (tags.flag) flags |= 64;
          break;
        case 'hidden':
          if (tags.flag) flags |= 16;
          break;
        case 'collapsed':
          if (tags.flag) flags |= 8;
          break;
        case 'outlineLevel':
          flags |= Math.min(Math.max(tags.number, 0), 7);
          break;
        case 'thickTop':
          if (tags.flag) edges |= 1;
          break;
        case 'thickBot':
          if (tags.flag) edges |= 2;
          break;
        case 'ph':
          if (tags.flag) hasReading = 1;
          break;
      }
    }
    const hasCells = tags.openContent();
    if (number < 1 && hasCells) number = this.rowOfNextCell();
    const row = number < 1 ? this.row + 1 : number - 1;
    if (row >= rowLimit) return false;
    this.row = row;
    this.column = -1;
    if (style < 0) flags &= ~64;
    this.lastStyle = Math.max(this.lastStyle, style);
    if (!hasCells && height === 0 && flags + edges + hasReading === 0 && !this.areOthersHidden) return true;
    this.records.writeRow(row, height, flags & 64 ? style : 0, edges, flags, hasReading);
    return true;
  }

  private readCellAttributes(): void {
    const { tags } = this;
    const { xml } = tags;
    let column = -1;
    this.style = 0;
    let reading = 0;
    this.kind = Kind.number;
    this.cellMetadata = 0;
    this.valueMetadata = 0;
    while (tags.nextAttribute()) {
      const code = xml.charCodeAt(tags.nameFrom);
      if (tags.nameTo - tags.nameFrom > 1) {
        if (tags.name === 'cm') this.cellMetadata = Math.max(tags.number, 0);
        else if (tags.name === 'vm') this.valueMetadata = Math.max(tags.number, 0);
        else if (tags.name === 'ph' && tags.flag) reading = shownReading;
      } else if (code === letterR) {
        let letters = 0;
        for (let at = tags.valueFrom; at < tags.valueTo; at++) {
          const letter = xml.charCodeAt(at) & ~0x20;
          if (letter < 0x41 || letter > 0x5a) break;
          letters = letters * 26 + letter - 0x40;
        }
        column = letters - 1;
      } else if (code === letterS) this.style = Math.max(tags.number, 0);
      else if (code === letterT) this.kind = kinds[tags.value] ?? Kind.number;
      else tags.isMixedUp = true;
    }
    if (this.style > this.lastStyle) this.lastStyle = this.style;
    this.style |= reading;
    this.column = column < 0 ? this.column + 1 : column;
  }

  private readCell(isKept: boolean): void {
    const { tags } = this;
    this.readCellAttributes();
    this.value = undefined;
    this.place = -1;
    let hasFormula = false;
    if (tags.openContent()) {
      // Up to the end tag of the cell: those of its members are read with them.
      while (tags.nextTag(true)) {
        const code = tags.xml.charCodeAt(tags.nameFrom);
        const isShort = tags.nameTo - tags.nameFrom === 1;
        if (isShort && code === letterF) {
          this.readFormula();
          hasFormula = true;
          continue;
        }
        if (isShort ? code !== letterV : code !== letterI && code !== letterE) tags.isMixedUp = true;
        if (!tags.openContent()) {
          // A formula whose text is empty has been worked out, too.
          if (isShort && code === letterV && this.kind === Kind.text) this.value = '';
          continue;
        }
        if (isShort && code === letterV) {
          this.value = tags.readLetters();
          tags.nextTag(true);
        } else if (!isShort && code === letterI) this.readInlineText();
        else this.skipContent();
      }
    }
    if (!isKept || this.column >= columnLimit) return;
    if (hasFormula) this.writeFormula();
    else this.writeValue();
  }

  /** Passes over an element that was opened. */
  private skipContent(): void {
    const { tags } = this;
    for (let depth = 1; depth > 0 && tags.at < tags.xml.length; ) {
      if (!tags.nextTag(true)) depth--;
      else if (tags.openContent()) depth++;
    }
  }

  /** A text that stands in the cell itself. One with formats of its own joins the shared ones. */
  private readInlineText(): void {
    const { tags } = this;
    const from = tags.at;
    this.skipContent();
    const content = tags.xml.slice(from, tags.xml.lastIndexOf('<', tags.at - 1));
    const plain = /^\s*<(?:[\w.-]+:)?t(?:\s[^>]*)?>([^<]*)<\/[^>]*>\s*$/.exec(content);
    if (plain) this.value = decodeLetters(plain[1]!);
    else if (content.includes('<')) this.place = this.strings.addRich(content);
  }

  private readFormula(): void {
    const { tags, texts } = this;
    texts.length = 1;
    this.flags = CellFlags.Formula;
    this.isCalculatedAlways = false;
    this.sharedFormula = -1;
    let r1: string | undefined;
    let r2: string | undefined;
    let ref: string | undefined;
    while (tags.nextAttribute()) {
      const { name } = tags;
      const flag = formulaFlags[name];
      if (name === 't') this.flags |= formulaKinds[tags.value] ?? 0;
      else if (name === 'ca') this.isCalculatedAlways = tags.flag;
      else if (name === 'ref') ref = tags.value;
      else if (name === 'si') this.sharedFormula = tags.number;
      else if (name === 'r1') r1 = tags.value;
      else if (name === 'r2') r2 = tags.value;
      else if (flag && tags.flag) this.flags |= flag;
    }
    texts[0] = '';
    this.addText(r1, CellFlags.R1);
    this.addText(r2, CellFlags.R2);
    this.addText(ref, CellFlags.Ref);
    if (this.sharedFormula >= 0) this.flags |= CellFlags.Si;
    if (!tags.openContent()) return;
    texts[0] = readFormula(readEscapes(tags.readLetters()));
    tags.nextTag(true);
  }

  private addText(text: string | undefined, flag: number): void {
    if (text === undefined) return;
    this.texts.push(text);
    this.flags |= flag;
  }

  /** The number that the cell shows; undefined for a text that is none. */
  private numberOf(text: string): number | undefined {
    const { length } = text;
    if (length === 0) return undefined;
    if (this.kind === Kind.date) return serialDate(text, this.isFrom1904);
    let whole = 0;
    if (length < 10) {
      let at = 0;
      for (; at < length; at++) {
        const digit = text.charCodeAt(at) - 0x30;
        if (!(digit >= 0 && digit <= 9)) break;
        whole = whole * 10 + digit;
      }
      if (at === length) return whole;
    }
    const number = Number(text);
    return Number.isFinite(number) && (number !== 0 || !isBlank(text)) ? number : undefined;
  }

  /** The place of a shared text; -1 where there is none. */
  private placeOf(value: string): number {
    const place = value === '' ? -1 : Number(value);
    if (place >= 0 && place < this.strings.count) return place;
    if (value !== '') this.hasLostText = true;
    return -1;
  }

  private startCell(type: number, size: number): void {
    const further = this.cellMetadata > 0 || this.valueMetadata > 0 ? metadataSize : 0;
    this.records.startCell(type, this.column, this.style, size + further);
  }

  private writeText(text: string): void {
    this.memory.WriteString2(text);
  }

  /** The places of the metadata end every record. */
  private writeMetadata(): void {
    this.memory.WriteLong(this.cellMetadata);
    this.memory.WriteLong(this.valueMetadata);
  }

  private writeValue(): void {
    const { memory, value, kind } = this;
    const hasMetadata = this.cellMetadata > 0 || this.valueMetadata > 0;
    if (kind === Kind.shared && value !== undefined) this.place = this.placeOf(value);
    if (this.place >= 0) {
      this.startCell(XLSB.rt_CELL_ISST, 4);
      memory.WriteLong(this.place);
    } else if (value === undefined || kind === Kind.shared) this.startCell(XLSB.rt_CELL_BLANK, 0);
    else if (kind === Kind.boolean) {
      this.startCell(XLSB.rt_CELL_BOOL, 1);
      memory.WriteByte(isTrue(value));
    } else if (kind === Kind.error) {
      this.startCell(XLSB.rt_CELL_ERROR, 1);
      memory.WriteByte(this.errors.get(this.valueMetadata) ?? errorOf(value));
    } else {
      const number = kind === Kind.number || kind === Kind.date ? this.numberOf(value) : undefined;
      if (number !== undefined) {
        this.startCell(XLSB.rt_CELL_REAL, 8);
        memory.WriteDouble2(number);
      } else if (value === '' || (kind === Kind.number && isBlank(value))) this.startCell(XLSB.rt_CELL_BLANK, 0);
      else {
        const text = readEscapes(value);
        this.startCell(XLSB.rt_CELL_ST, 4 + text.length * 2);
        this.writeText(text);
      }
    }
    if (!hasMetadata) return;
    memory.WriteUShort(CellFlags.Metadata);
    this.writeMetadata();
  }

  private writeFormula(): void {
    const { memory, texts, kind } = this;
    let { flags } = this;
    if (this.cellMetadata > 0 || this.valueMetadata > 0) flags |= CellFlags.Metadata;
    let size = formulaSize - (flags & CellFlags.Metadata ? 2 : 0) + (this.sharedFormula >= 0 ? 4 : 0);
    for (const text of texts) size += 4 + text.length * 2;
    const value = this.place >= 0 ? this.strings.textAt(this.place) : this.value;
    const isText = kind === Kind.text || kind === Kind.inline || kind === Kind.shared;
    const isMissing = value === undefined || (!isText && isBlank(value));
    const number = isMissing ? 0 : isText ? undefined : this.numberOf(value);
    if (!isMissing && kind === Kind.boolean) {
      this.startCell(XLSB.rt_FMLA_BOOL, size + 1);
      memory.WriteByte(isTrue(value));
    } else if (!isMissing && kind === Kind.error) {
      this.startCell(XLSB.rt_FMLA_ERROR, size + 1);
      memory.WriteByte(this.errors.get(this.valueMetadata) ?? errorOf(value));
    } else if (number !== undefined) {
      if (isMissing) flags |= CellFlags.NoValue;
      this.startCell(XLSB.rt_FMLA_NUM, size + 8);
      memory.WriteDouble2(number);
    } else {
      const text = kind === Kind.shared ? this.strings.textAt(Number(value)) : readEscapes(value!);
      this.startCell(XLSB.rt_FMLA_STRING, size + 4 + text.length * 2);
      this.writeText(text);
    }
    memory.WriteUShort(this.isCalculatedAlways ? isCalculatedAlways : 0);
    memory.WriteLong(0);
    memory.WriteLong(0);
    memory.WriteUShort(flags);
    for (const text of texts) this.writeText(text);
    if (this.sharedFormula >= 0) memory.WriteLong(this.sharedFormula);
    if (flags & CellFlags.Metadata) this.writeMetadata();
  }
}

/** Some scripts write the word with a capital letter. */
const isTrue = (value: string): number => (/^\s*(1|true)\s*$/i.test(value) ? 1 : 0);
/** Programs that indent every element leave blanks where there is no number. */
const isBlank = (value: string): boolean => value.trim() === '';
/** An error with a name that nobody knows is that of a wrong value. */
const errorOf = (value: string): number => CellError[value.trim()] ?? CellError['#VALUE!']!;
