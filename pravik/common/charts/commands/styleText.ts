import { formattingOf } from '../drawing/ChartText.ts';
import type { CChartSpace } from '../model/CChartSpace.ts';
import { CheckObjectTextPr } from '../model/textFormatting.ts';
import type { CDLbls, CLegend, CTitle } from '../model/texts.ts';
import { styleNew } from '../presets/seriesLooks.ts';

/** A new text looks as the style of the chart says, but for what people have changed of all texts. */
export function styleText(space: CChartSpace, part: CTitle | CLegend | CDLbls, growth = 1): void {
  if (!space.chartStyle) return;
  styleNew(space, part);
  const common = formattingOf(space.txPr)?.Copy();
  if (!common) return;
  if (common.FontSize) common.FontSize *= growth;
  CheckObjectTextPr(part, common);
}
