/*
 * Puts four groups of rows together, for the chart itself, its frame, its fill and its lines, and
 * connects them to the selected charts. The frame sends drawing records straight through apply,
 * while fill and line go through applyLook, which wraps them in a shape record first. The sections
 * exist only once createDelayedControls has run, so showProps, which hands them the settings to
 * show, must come after it.
 */
import type { kwe_CImgProperty } from '#pravik/common/format/interface/drawingProperties.ts';
import { html, type Markup } from '../../core/markup.ts';
import { ChartSection, chartRows } from './ChartSection.ts';
import { DrawingPanel } from './DrawingPanel.ts';
import { FillSection, fillRows } from './FillSection.ts';
import { FrameSection, frameRows } from './FrameSection.ts';
import { LineSection, lineRows } from './LineSection.ts';
import { paneTexts } from './texts.ts';

/** The settings of selected charts: what they show and how, their frame, and what lies behind their parts. */
export class ChartSettings extends DrawingPanel {
  #chart!: ChartSection;
  #frame!: FrameSection;
  #fill!: FillSection;
  #line!: LineSection;

  constructor() {
    super('ChartSettings', paneTexts.textChart);
  }

  protected form(): Markup {
    return html`${chartRows()}${frameRows()}${fillRows()}${lineRows()}`;
  }

  protected createDelayedControls(): void {
    this.#chart = new ChartSection(this);
    this.#frame = new FrameSection(this, this.apply);
    this.#frame.hideTurns();
    this.#fill = new FillSection(this, { apply: (fill) => this.applyLook({ fill }) });
    this.#line = new LineSection(this, (stroke) => this.applyLook({ stroke }));
  }

  protected showProps(settings: kwe_CImgProperty): void {
    this.#chart.show();
    this.#frame.show(settings);
    // Lines within the chart have no fill.
    this.place('fill-rows').hidden = settings.ShapeProperties?.canFill === false;
    // A missing shape record counts as null here, which the section shows as a fill with no common
    // kind: no row of any kind is open.
    this.#fill.show(settings.ShapeProperties?.fill ?? null);
    this.#line.show(settings.ShapeProperties?.stroke ?? null);
  }
}
