// What charts add to the namespace KweFormat.

import './binary/chartFrame.ts';
import './commands/chartCommands.ts';
import './presets/applyPreset.ts';
import './drawing/index.ts';

export { BinaryChartReader } from './binary/BinaryChartReader.ts';
export { BinaryChartWriter } from './binary/BinaryChartWriter.ts';
export { CChartsDrawer } from './drawing/CChartsDrawer.ts';
export * from './model/axes.ts';
export { CAdditionalStyleData } from './model/CAdditionalStyleData.ts';
export { CBaseChartObject } from './model/CBaseChartObject.ts';
export { CChart } from './model/CChart.ts';
export { CChartColors } from './model/CChartColors.ts';
export { CChartSpace } from './model/CChartSpace.ts';
export { CChartStyle, CMarkerLayout, CStyleEntry } from './model/CChartStyle.ts';
export * from './model/COrderedAxes.ts';
export { Ax_Counter, CPlotArea } from './model/CPlotArea.ts';
export * from './model/chartTypeTests.ts';
export * from './model/constants.ts';
export * from './model/createCharts.ts';
export * from './model/data.ts';
export * from './model/extendedData.ts';
export * from './model/extendedSeries.ts';
export * from './model/formats.ts';
export * from './model/series.ts';
export * from './model/seriesFills.ts';
export * from './model/spaceRecords.ts';
export { CreateTextBodyFromString } from './model/textBodies.ts';
export * from './model/textFormatting.ts';
export * from './model/texts.ts';
export * from './model/typedCharts.ts';
export * from './presets/CChartStyleCache.ts';
export { CreatePieChart } from './presets/createChart.ts';
