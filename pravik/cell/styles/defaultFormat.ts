import { c_oKweVAlign, EFontScheme } from '../../common/base/codes/cellFormatting.ts';
import type { CTheme } from '../../common/format/theme/CTheme.ts';
import { Align } from './Align.ts';
import { Border } from './Border.ts';
import { g_nColorTextDefault, g_oColorManager } from './colors.ts';
import { Fill } from './Fill.ts';
import { Font } from './Font.ts';
import { Num } from './Num.ts';

const absoluteAlign = {
  indent: 0,
  RelativeIndent: 0,
  shrink: false,
  angle: 0,
  ver: c_oKweVAlign.Bottom,
  wrap: false,
} as const;

/** What cells look like that say nothing of it. The workbook's first format sets it, but for the absolute values. */
export class DefaultFormat {
  Font = new Font();
  Fill = new Fill();
  Border = new Border().initDefault();
  Num = new Num({ f: 'General' });
  NumAbs = this.Num;
  Align = new Align(absoluteAlign);
  AlignAbs = this.Align;
  XfId: number | null = null;

  constructor() {
    this.Font.scheme = EFontScheme.fontschemeMinor;
    this.Font.fs = Font.defaultSize;
    this.Font.fn = Font.defaultName;
    this.Font.c = g_oColorManager.getThemeColor(g_nColorTextDefault);
  }
}

export const g_oDefaultFormat = new DefaultFormat();

/** Starts anew for a workbook with this theme. */
export function resetDefaultFormat(theme: CTheme | null): void {
  g_oColorManager.setTheme(theme);
  Object.assign(g_oDefaultFormat, new DefaultFormat());
  g_oDefaultFormat.Font.checkSchemeFont(theme);
}
