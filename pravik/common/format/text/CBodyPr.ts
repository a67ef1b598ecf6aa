import {
  nHOTOverflow,
  nTWTSquare,
  nVertTThorz,
  nVOTOverflow,
  VERTICAL_ANCHOR_TYPE_TOP,
} from '../../base/codes/binary/presentationBinary.ts';
import type { CMemory } from '../../base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../base/memory/FT_Stream2.ts';
import { KweFormat } from '../../base/namespaces.ts';
import { bool, double, long, nested } from '../../base/records/kinds.ts';
import { type FieldKind, setFieldsFromObject } from '../../base/records/record.ts';
import { ExecuteNoHistory } from '../../history/ExecuteNoHistory.ts';
import type { Geometry } from '../../shapes/geometry/Geometry.ts';
import { formatRecord } from '../base/formatRecord.ts';
import { readString, writeString } from '../base/historyValues.ts';
import { textFit } from './CTextFit.ts';

const adjustValues = ({ avLst, gdLst }: Geometry): [name: string, value: number][] =>
  Object.keys(avLst).map((name) => [name, gdLst[name] ?? 0]);

/** A preset text warp: its name and adjust values. Geometries record their making, so it is made outside of history. */
const textWarp: FieldKind<Geometry> = {
  copy: (warp) => ExecuteNoHistory(warp.createDuplicate, warp, []),
  isEqual: (first, second) =>
    first.preset === second.preset && String(adjustValues(first)) === String(adjustValues(second)),
  write(writer, warp) {
    writeString(writer, warp.preset);
    const values = adjustValues(warp);
    writer.WriteLong(values.length);
    for (const [name, value] of values) {
      writer.WriteString2(name);
      writer.WriteLong(value);
    }
  },
  read(reader) {
    const readWarp = (): Geometry => {
      const warp = KweFormat.CreatePrstTxWarpGeometry(readString(reader) ?? '');
      for (let count = reader.GetLong(); count > 0 && reader.cur < reader.size; count--) {
        warp.setAdjValue(reader.GetString2(), String(reader.GetLong()));
      }
      return warp;
    };
    return ExecuteNoHistory(readWarp, undefined, []);
  },
};

/** The insets of a text that names none, in millimetres. */
const sideInset = 2.54;
const upperInset = 1.27;

const turned = ['anchor', 'vert', 'rot', 'vertOverflow', 'horzOverflow', 'upright', 'rtlCol'] as const;
const diagramFields = [...turned, 'fromWordArt', 'compatLnSpc', 'forceAA'] as const;
const insets = ['lIns', 'tIns', 'rIns', 'bIns'] as const;

/** How a text stands in its shape. Lengths are millimetres; what is unset is inherited. */
export class CBodyPr extends formatRecord({
  /** How far a flat text lies above a solid shape. */
  flatTx: long,
  /** A `VERTICAL_ANCHOR_TYPE_` number. */
  anchor: long,
  anchorCtr: bool,
  bIns: double,
  compatLnSpc: bool,
  forceAA: bool,
  fromWordArt: bool,
  horzOverflow: long,
  lIns: double,
  numCol: long,
  rIns: double,
  /** The text's own rotation, in 60000ths of a degree. */
  rot: long,
  rtlCol: bool,
  spcCol: double,
  spcFirstLastPara: bool,
  tIns: double,
  /** The text stays upright when the shape is turned. */
  upright: bool,
  /** The direction of the lines: a `nVertTT` number. */
  vert: long,
  vertOverflow: long,
  wrap: long,
  /** Lines are as high as their font, and not 1.2 times as high as their letters are large. */
  fontLines: bool,
  prstTxWarp: textWarp,
  textFit,
}) {
  setDefault(): void {
    this.reset();
    this.setDefaultInsets();
    this.anchor = VERTICAL_ANCHOR_TYPE_TOP;
    this.anchorCtr = false;
    this.compatLnSpc = false;
    this.forceAA = false;
    this.fromWordArt = false;
    this.horzOverflow = nHOTOverflow;
    this.numCol = 1;
    this.rtlCol = false;
    this.spcCol = 0;
    this.upright = false;
    this.vert = nVertTThorz;
    this.vertOverflow = nVOTOverflow;
    this.wrap = nTWTSquare;
  }

  setDefaultInsets(): void {
    this.setInsets(sideInset, upperInset, sideInset, upperInset);
  }

  setInsets(left: number, top: number, right: number, bottom: number): void {
    this.lIns = left;
    this.tIns = top;
    this.rIns = right;
    this.bIns = bottom;
  }

  /** Unsets everything. */
  reset(): void {
    setFieldsFromObject(this.code, this, {});
  }

  isNotNull(): boolean {
    return !this.IsIdentical(new CBodyPr() as this);
  }

  override merge(other: this | null | undefined): this {
    super.merge(other);
    return this;
  }

  /** What the text of a diagram's shape takes along to its point. Of the insets only those that somebody set. */
  createDuplicateForSmartArt(flags: Partial<Record<(typeof insets)[number], boolean>>): CBodyPr {
    const copy = new CBodyPr();
    for (const name of [...diagramFields, ...insets.filter((inset) => flags[inset])]) {
      Object.assign(copy, { [name]: this[name] });
    }
    return copy;
  }

  WritePrstTxWarp(writer: CMemory): void {
    writer.WriteBool(!!this.prstTxWarp);
    if (this.prstTxWarp) textWarp.write(writer, this.prstTxWarp);
  }

  ReadPrstTxWarp(reader: FT_Stream2): void {
    if (reader.GetBool()) this.prstTxWarp = textWarp.read(reader, this);
  }

  Write_ToBinary2(writer: CMemory): void {
    this.Write_ToBinary(writer);
  }

  Read_FromBinary2(reader: FT_Stream2): void {
    this.Read_FromBinary(reader);
  }
}

export const bodyPr: FieldKind<CBodyPr> = nested<CBodyPr>(() => CBodyPr);
