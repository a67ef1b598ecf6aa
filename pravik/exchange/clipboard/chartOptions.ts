/*
 * Decides which paste options a chart offers and makes copies of drawings in which the chosen
 * option is applied. chartOptions builds the list to offer, keepsOwnLook classifies a choice, and
 * withChosenData carries it out on copies, so that the same copied drawings can be used again with
 * another choice.
 */
import { c_oSpecialPasteProps as options, type SpecialPasteOption } from '../../common/base/codes/clipboard.ts';
import { historyitem_type_ChartSpace } from '../../common/base/codes/objectTypes.ts';
import type { CChartSpace } from '../../common/charts/model/CChartSpace.ts';
import { ExecuteNoHistory } from '../../common/history/ExecuteNoHistory.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import { plainCopy } from '../../common/shapes/objects/objectTransfer.ts';
import { copyElsewhere } from '../../common/shapes/transfer/copyTogether.ts';
import { DrawingCopyObject } from './slides/DrawingCopyObject.ts';

const isChart = (drawing: CGraphicObjectBase | null | undefined): drawing is CChartSpace =>
  drawing?.getObjectType() === historyitem_type_ChartSpace;

/** The ways to paste a chart that came alone; null for anything else. Not every copy knows how the chart looked. */
export function chartOptions(
  drawings: readonly (CGraphicObjectBase | null | undefined)[],
  hasOwnLook: boolean,
): SpecialPasteOption[] | null {
  // Two drawings give null even if both are charts. With an empty list chart is undefined, which
  // isChart turns down too.
  const [chart, ...others] = drawings;
  if (others.length || !isChart(chart)) return null;
  const { destinationFormatting, sourceformatting, picture } = chart.getSpecialPasteProps();
  // A chart that names no options of its own gets the plain one as a fallback; for pictures there
  // is none.
  const own = sourceformatting.length ? sourceformatting : [options.sourceformatting];
  return [
    ...(destinationFormatting.length ? destinationFormatting : [options.destinationFormatting]),
    ...(hasOwnLook ? own : []),
    ...picture,
  ];
}

/**
 * Null is in the element type only so that includes accepts an option that may be null; the answer
 * for null is false.
 */
const ofSource: readonly (SpecialPasteOption | null)[] = [
  options.sourceformatting,
  options.sourceFormattingEmbedding,
  options.sourceFormattingLink,
];
export const keepsOwnLook = (option: SpecialPasteOption | null): boolean => ofSource.includes(option);

export function applyToChart(drawing: CGraphicObjectBase | null | undefined, option: SpecialPasteOption | null): void {
  if (isChart(drawing)) drawing.applySpecialPasteProps(option);
}

/** The same drawings, with charts that have the data which was chosen. What was copied stays as it is. */
export function withChosenData(
  copied: readonly DrawingCopyObject[],
  option: SpecialPasteOption | null,
): readonly DrawingCopyObject[] {
  const drawings = copied.map(({ Drawing }) => Drawing);
  // Without a chart the very same array comes back, and nothing is copied.
  if (!drawings.some(isChart)) return copied;
  const copyAll = (): DrawingCopyObject[] =>
    copyElsewhere(drawings, (drawing) => drawing.copy(plainCopy())).map((copy, index) => {
      // The option changes the chart it is applied to, so this must work on the copy. Copies come
      // in the order of the drawings: the index finds the place and size that belong to each.
      applyToChart(copy, option);
      const { X, Y, ExtX, ExtY, hierarchy } = copied[index]!;
      return new DrawingCopyObject(copy, X, Y, ExtX, ExtY, hierarchy);
    });
  // Making these copies is no edit of the document, so it stays out of the undo history.
  return ExecuteNoHistory(copyAll, null, []);
}
