import { g_oTextMeasurer } from '../../base/globals.ts';
import type { CTextFontInfo } from '../../fonts/CTextFontInfo.ts';

/** The line that the fonts of a text need: the most that any of them asks for. */
export class CTextMetrics {
  Height = 0;
  Ascent = 0;
  Descent = 0;
  LineGap = 0;

  Update(name: string, size: number, style: number): void {
    g_oTextMeasurer.SetFontInternal(name, size, style);
    const height = g_oTextMeasurer.GetHeight();
    const ascender = g_oTextMeasurer.GetAscender();
    const descent = Math.abs(g_oTextMeasurer.GetDescender());
    this.Height = Math.max(this.Height, height);
    this.Ascent = Math.max(this.Ascent, Math.min(ascender, height - descent));
    this.Descent = Math.max(this.Descent, descent);
    this.LineGap = Math.max(this.LineGap, height - ascender - descent);
  }

  UpdateByFontInfo({ Name, Size, Style }: CTextFontInfo): void {
    this.Update(Name, Size, Style);
  }
}
