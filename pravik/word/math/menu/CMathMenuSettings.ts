import {
  align_Center,
  align_Left,
  align_Right,
  BREAK_AFTER,
  NARY_SubSup,
} from '../../../common/base/codes/textFormatting.ts';
import type { MathPr } from '../../properties/MathPr.ts';
import {
  c_oKweMathInterfaceSettingsAlign as aligns,
  c_oKweMathInterfaceSettingsBrkBin as breaks,
  c_oKweMathInterfaceNaryLimitLocation as limits,
} from './mathInterface.ts';

const centimetres = (millimetres: number | undefined): number | undefined =>
  millimetres === undefined ? undefined : millimetres / 10;

const limitOf = (location: number | undefined): number => (location === NARY_SubSup ? limits.SubSup : limits.UndOvr);

const alignOf = (align: number | undefined): number => {
  if (align === align_Center) return aligns.Center;
  if (align === align_Left) return aligns.Left;
  return align === align_Right ? aligns.Right : aligns.Justify;
};

/** How the document sets its equations, for the interface. */
export class CMathMenuSettings {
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
}
