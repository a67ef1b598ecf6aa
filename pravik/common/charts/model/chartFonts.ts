import { methodsOf } from '../../base/methods.ts';
import type { CTextBody } from '../../shapes/objects/text/CTextBody.ts';
import type { CChartSpace } from './CChartSpace.ts';

const usualFont = '+mn-lt';

interface Written {
  readonly txPr?: CTextBody | null;
  readonly tx?: object | null;
}

export const chartFonts = methodsOf<CChartSpace>()({
  /** Names the fonts of all that is written on the chart: they must be loaded before it is drawn. */
  getAllFonts(names: Record<string, unknown>): void {
    const { chart, txPr } = this;
    const area = chart?.plotArea;
    const series = this.getAllSeries();
    const written: readonly (Written | null | undefined)[] = [
      { txPr },
      chart?.title,
      chart?.legend,
      ...(chart?.legend?.legendEntryes ?? []),
      ...(area?.axId.flatMap((axis) => [axis, axis.title]) ?? []),
      ...(area?.charts.map(({ dLbls }) => dLbls) ?? []),
      ...series.flatMap(({ dLbls }) => [dLbls, ...(dLbls?.dLbl ?? [])]),
    ];
    for (const part of written) {
      const rich = (part?.tx as { rich?: CTextBody | null } | null | undefined)?.rich;
      for (const body of [part?.txPr, rich]) body?.content.Document_Get_AllFontNames(names);
    }
  },

  /** Adds the faces that the texts may need: titles are bold unless they say otherwise. */
  Document_CreateFontMap(faces: Record<string, unknown>): void {
    const names: Record<string, unknown> = { [usualFont]: true };
    this.getAllFonts(names);
    const scheme = this.Get_Theme()?.themeElements.fontScheme;
    for (const name of Object.keys(names)) {
      const Name = scheme?.checkFont(name) ?? name;
      for (const Style of [0, 1]) faces[`${Name}_${Style}`] = { Name, Style };
    }
  },
});
