import { CRecalcInfo } from '../../shapes/objects/recalcInfo.ts';

/** The steps in which a chart is laid out. */
const steps = [
  'recalculateChart',
  'recalculateSeriesColors',
  'recalculateMarkers',
  'recalculateGridLines',
  'recalculateDLbls',
  'recalculateAxisLabels',
  'recalculateAxisVal',
  'recalculateAxisTickMark',
  'recalculateBrush',
  'recalculatePen',
  'recalculatePlotAreaBrush',
  'recalculatePlotAreaPen',
  'recalculateHiLowLines',
  'recalculateUpDownBars',
  'recalculateLegend',
  'recalculateReferences',
  'recalculatePenBrush',
  'recalculateTextPr',
] as const;
export type ChartStep = (typeof steps)[number];

export interface CChartRecalcInfo extends Record<ChartStep, boolean> {}

/** What a chart must compute again before it is drawn; at first everything. */
export class CChartRecalcInfo extends CRecalcInfo {
  /** The labels that are placed in the layout in hand. */
  dataLbls: object[] = [];
  axisLabels: object[] = [];

  constructor() {
    super();
    this.mark(steps);
  }

  mark(due: readonly ChartStep[]): void {
    for (const step of due) this[step] = true;
  }

  get isDue(): boolean {
    return steps.some((step) => this[step]);
  }

  done(): void {
    for (const step of steps) this[step] = false;
  }
}

const innerSteps: readonly ChartStep[] = [
  'recalculateChart',
  'recalculateDLbls',
  'recalculateAxisLabels',
  'recalculateMarkers',
  'recalculateGridLines',
  'recalculateHiLowLines',
  'recalculatePlotAreaBrush',
  'recalculateAxisTickMark',
  'recalculateAxisVal',
  'recalculateLegend',
];

/** The steps that are due after each kind of change. */
export const stepsAfter = {
  /** Another kind of chart, or other series. */
  type: [
    ...innerSteps,
    'recalculateSeriesColors',
    'recalculatePenBrush',
    'recalculatePlotAreaPen',
    'recalculateUpDownBars',
    'recalculateReferences',
  ],
  /** Something inside the chart. */
  inner: innerSteps,
  colors: ['recalculateSeriesColors', 'recalculatePenBrush'],
  data: [...innerSteps, 'recalculateSeriesColors', 'recalculateReferences'],
  labels: ['recalculateChart', 'recalculateDLbls'],
  style: [
    'recalculateSeriesColors',
    'recalculatePenBrush',
    'recalculateLegend',
    'recalculatePlotAreaBrush',
    'recalculatePlotAreaPen',
    'recalculateBrush',
    'recalculatePen',
    'recalculateHiLowLines',
    'recalculateUpDownBars',
    'recalculateAxisLabels',
    'recalculateAxisVal',
  ],
  fill: [
    'recalculatePenBrush',
    'recalculatePlotAreaBrush',
    'recalculateBrush',
    'recalculateChart',
    'recalculateSeriesColors',
    'recalculateLegend',
    'recalculateMarkers',
  ],
  text: [
    'recalculateChart',
    'recalculateLegend',
    'recalculateDLbls',
    'recalculateAxisVal',
    'recalculateAxisLabels',
    'recalculateTextPr',
  ],
} as const satisfies Record<string, readonly ChartStep[]>;
