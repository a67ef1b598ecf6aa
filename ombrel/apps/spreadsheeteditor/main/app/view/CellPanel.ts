/*
 * Shows the fill of the selected cells in a side panel and sends changes to the engine.
 * FillSection does the work in both directions: showProps feeds it, and its apply callback sets
 * the fill.
 */
import { interfacePatterns } from '#pravik/cell/styles/Fill.ts';
import type { kwe_CShapeFill } from '#pravik/common/format/interface/fills.ts';
import type { Markup } from '../../../../common/main/lib/core/markup.ts';
import { FillSection, fillRows } from '../../../../common/main/lib/view/settings/FillSection.ts';
import { PanelBase } from '../../../../common/main/lib/view/settings/PanelBase.ts';
import type { Api } from '../engine.ts';
import { cellPaneTexts } from './texts.ts';

/**
 * Object keys are strings, hence the conversion. Negative types are left out, while 0 stays.
 */
const patterns = Object.keys(interfacePatterns)
  .map(Number)
  .filter((type) => type >= 0);

/** What is behind the text of the selected cells. */
export class CellPanel extends PanelBase<Api, kwe_CShapeFill> {
  /**
   * Set in createDelayedControls, which has to run before showProps.
   */
  #fill!: FillSection;

  constructor() {
    super('CellPanel', cellPaneTexts.textCells);
  }

  protected form(): Markup {
    return fillRows();
  }

  protected createDelayedControls(): void {
    // Looks up the api at each change; without one, nothing is set.
    const apply = (fill: kwe_CShapeFill): void => this.api?.kwe_setCellFill(fill);
    this.#fill = new FillSection(this, { apply, patterns, hasNoPictures: true, isOpaque: true });
  }

  protected showProps(fill: kwe_CShapeFill): void {
    this.#fill.show(fill);
  }
}
