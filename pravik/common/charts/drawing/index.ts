// Loading this module gives all charts their drawer.

import { CChartSpace } from '../model/CChartSpace.ts';
import { chartDrawer } from './CChartsDrawer.ts';

CChartSpace.chartDrawer = chartDrawer;
