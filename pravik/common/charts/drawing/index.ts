// Loading this module gives all charts their drawer.

import { CChartSpace } from '../model/CChartSpace.ts';
import { ChartPartMarks } from '../selection/ChartPartMarks.ts';
import { chartDrawer } from './CChartsDrawer.ts';

CChartSpace.chartDrawer = chartDrawer;
CChartSpace.marks = (controller, space) => new ChartPartMarks(controller, space);
