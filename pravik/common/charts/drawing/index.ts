// Loading this module gives all charts their drawer.

import { CChartSpace } from '../model/CChartSpace.ts';
import { TurnChartMarks } from '../turning/TurnChartMarks.ts';
import { chartDrawer } from './CChartsDrawer.ts';

CChartSpace.chartDrawer = chartDrawer;
CChartSpace.turnMarks = (controller, space) => new TurnChartMarks(controller, space);
