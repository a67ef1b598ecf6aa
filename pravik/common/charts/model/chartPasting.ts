import { c_oSpecialPasteProps as options, type SpecialPasteOption } from '../../base/codes/specialPaste.ts';
import { methodsOf } from '../../base/methods.ts';
import type { CChartSpace } from './CChartSpace.ts';

/** The ways to paste a chart: in the look of its new place, in its own, and as a picture. */
export interface ChartPasteProps {
  readonly destinationFormatting: readonly SpecialPasteOption[];
  readonly sourceformatting: readonly SpecialPasteOption[];
  readonly picture: readonly SpecialPasteOption[];
}

const embedding: readonly SpecialPasteOption[] = [
  options.sourceFormattingEmbedding,
  options.destinationFormattingEmbedding,
];
const linking: readonly SpecialPasteOption[] = [options.sourceFormattingLink, options.destinationFormattingLink];
const plain: readonly SpecialPasteOption[] = [options.sourceformatting, options.destinationFormatting];

/** A pasted chart has its data from a workbook that it brings along, or from one that lies elsewhere. */
export const chartPasting = methodsOf<CChartSpace>()({
  canPasteExternal(): boolean {
    return this.externalReference !== null;
  },

  getSpecialPasteProps(): ChartPasteProps {
    const isLinked = this.canPasteExternal();
    const hasWorkbook = !!this.XLSX?.length;
    return {
      destinationFormatting: [
        ...(isLinked ? [options.destinationFormattingLink] : []),
        ...(hasWorkbook ? [options.destinationFormattingEmbedding] : []),
      ],
      sourceformatting: [
        ...(isLinked ? [options.sourceFormattingLink] : []),
        ...(hasWorkbook ? [options.sourceFormattingEmbedding] : []),
      ],
      picture: [options.picture],
    };
  },

  /** Keeps the one source of data that was chosen; without a choice, the link. */
  applySpecialPasteProps(option: SpecialPasteOption | null): void {
    const isPlain = option === null || plain.includes(option);
    const isLinked = this.canPasteExternal() && (isPlain || linking.includes(option));
    if (!isPlain && !linking.includes(option) && !embedding.includes(option)) return;
    if (isLinked) {
      if (this.XLSX?.length) this.setXLSX(new Uint8Array());
    } else if (this.externalReference) this.setExternalReference(null);
  },
});
