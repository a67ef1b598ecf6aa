/*
 * Carries a document's equation settings to the interface and back, translating codes and turning
 * millimetres into centimetres. The constructor fills the object from a record; the interface
 * reads or changes its fields; `toRecord` then merges them into a copy of the earlier record.
 * Values that already hold are not written, so a document does not fill up with settings that
 * merely repeat the usual ones.
 */
import {
  align_Center,
  align_Justify,
  align_Left,
  align_Right,
  BREAK_AFTER,
  BREAK_BEFORE,
  NARY_SubSup,
  NARY_UndOvr,
} from '../../../common/base/codes/textFormatting.ts';
import { MathPr } from '../../../common/formatting/MathPr.ts';
import { mathSettingsOf } from '../mathSettings.ts';
import {
  c_oKweMathInterfaceSettingsAlign as aligns,
  c_oKweMathInterfaceSettingsBrkBin as breaks,
  c_oKweMathInterfaceNaryLimitLocation as limits,
} from './mathInterface.ts';

/**
 * In millimetres. A length divided by 10 for display and multiplied again may come back a hair
 * off, and must not count as a change.
 */
const near = 0.001;

const centimetres = (millimetres: number | undefined): number | undefined =>
  millimetres === undefined ? undefined : millimetres / 10;

const millimetres = (centimetre: number | undefined): number | undefined =>
  centimetre === undefined ? undefined : centimetre * 10;

const alignments: Readonly<Record<number, number>> = {
  [aligns.Left]: align_Left,
  [aligns.Center]: align_Center,
  [aligns.Right]: align_Right,
  [aligns.Justify]: align_Justify,
};

/**
 * Undefined passes through, so that `toRecord` leaves the location alone.
 */
const locationOf = (limit: number | undefined): number | undefined =>
  limit === undefined ? undefined : limit === limits.SubSup ? NARY_SubSup : NARY_UndOvr;

const limitOf = (location: number | undefined): number => (location === NARY_SubSup ? limits.SubSup : limits.UndOvr);

const alignOf = (align: number | undefined): number => {
  if (align === align_Center) return aligns.Center;
  if (align === align_Left) return aligns.Left;
  return align === align_Right ? aligns.Right : aligns.Justify;
};

/** How the document sets its equations, for the interface. */
export class CMathMenuSettings {
  /**
   * An undefined field means "not said": `toRecord` then writes nothing for it. The margins and
   * the indent are in centimetres.
   */
  BrkBin: number | undefined;
  Justification: number | undefined;
  UseSettings: boolean | undefined;
  IntLim: number | undefined;
  NaryLim: number | undefined;
  LeftMargin: number | undefined;
  RightMargin: number | undefined;
  WrapIndent: number | undefined;
  WrapRight: boolean | undefined;
  SmallFraction: boolean | undefined;

  constructor(settings?: MathPr | null) {
    if (!settings) return;
    this.BrkBin = settings.brkBin === BREAK_AFTER ? breaks.BreakAfter : breaks.BreakBefore;
    this.Justification = alignOf(settings.defJc);
    this.UseSettings = settings.dispDef;
    this.IntLim = limitOf(settings.intLim);
    this.NaryLim = limitOf(settings.naryLim);
    this.LeftMargin = centimetres(settings.lMargin);
    this.RightMargin = centimetres(settings.rMargin);
    this.WrapIndent = centimetres(settings.wrapIndent);
    this.WrapRight = settings.wrapRight;
    this.SmallFraction = settings.smallFrac;
  }

  /** The settings as a document keeps them; what holds already, if only because it is usual, stays as it was. */
  toRecord(before?: MathPr | null): MathPr {
    const record = before?.Copy() ?? new MathPr();
    // What is in force now, with the usual values filled in. An indent of 2.54 becomes 25.4 and
    // equals the usual one, so a record without `wrapIndent` stays without it. `dispDef` is not
    // among these settings, so a defined `UseSettings` is always written.
    const now: Partial<MathPr> = mathSettingsOf({ MathSettings: before });
    const set = <Name extends keyof MathPr>(name: Name, value: MathPr[Name] | undefined): void => {
      const isLength = typeof value === 'number';
      // Codes such as `defJc` are numbers too and pass through the same comparison as lengths.
      const isSame = isLength ? Math.abs(value - Number(now[name])) < near : value === now[name];
      if (value !== undefined && !isSame) record[name] = value;
    };
    const isAfter = this.BrkBin === breaks.BreakAfter;
    // Where an operator is to stand on both lines, it does so still.
    if (this.BrkBin !== undefined && isAfter !== (record.brkBin === BREAK_AFTER))
      record.brkBin = isAfter ? BREAK_AFTER : BREAK_BEFORE;
    // A number that is not in the table gives undefined as well, and changes nothing.
    set('defJc', this.Justification === undefined ? undefined : alignments[this.Justification]);
    set('dispDef', this.UseSettings);
    set('intLim', locationOf(this.IntLim));
    set('naryLim', locationOf(this.NaryLim));
    set('lMargin', millimetres(this.LeftMargin));
    set('rMargin', millimetres(this.RightMargin));
    set('wrapIndent', millimetres(this.WrapIndent));
    // Must be set before the choice below, which looks at the merged record. With `wrapIndent`
    // 12.7 kept from before and `WrapRight` now true, the indent is dropped; with false,
    // `wrapRight` is dropped and 12.7 stays.
    set('wrapRight', this.WrapRight);
    set('smallFrac', this.SmallFraction);
    // Further lines are either indented or stand at the right margin: a file says one of both.
    if (record.wrapIndent !== undefined && record.wrapRight !== undefined)
      record[record.wrapRight ? 'wrapIndent' : 'wrapRight'] = undefined;
    return record;
  }
}
