/*
 * Builds the dialog for the settings of selected drawings, choosing its pages by what the
 * properties and kinds allow. The constructor works in two halves: the markup of the pages goes to
 * the base class first, then page objects attach their fields to it, and the same flags steer both
 * so that no object looks for a place that was never drawn. Page objects read the original
 * properties and report through callbacks that merge into one shared object of changes. On OK that
 * object goes to the caller, unless a chart page is still incomplete.
 */
import { longestLength } from '#pravik/common/base/units.ts';
import type { ChartDetails } from '#pravik/common/charts/commands/chartDetails.ts';
import { kwe_CImgProperty } from '#pravik/common/format/interface/drawingProperties.ts';
import { kwe_CShapeProperty } from '#pravik/common/format/interface/shapeProperties.ts';
import { kwe_CStroke } from '#pravik/common/format/interface/strokes.ts';
import type { DrawingKind } from '#pravik/common/interaction/commands/drawingTraits.ts';
import type { FrameApi } from '../../core/engine.ts';
import { longestSide } from '../../util/lengths.ts';
import { Metric } from '../../util/Metric.ts';
import { type DialogPage, FieldsDialog } from '../FieldsDialog.ts';
import { AlternativePage, alternativeRows } from './AlternativePage.ts';
import { axisCaptions, ChartAxisPage, chartAxisRows } from './ChartAxisPage.ts';
import { ChartLabelsPage, chartLabelsRows } from './ChartLabelsPage.ts';
import { ChartSeriesPage, chartSeriesRows } from './ChartSeriesPage.ts';
import { chartTexts } from './chartTexts.ts';
import { LinePage, lineRows } from './LinePage.ts';
import { makeCellAnchor, PlacePage, placeRows } from './PlacePage.ts';
import { PositionPage, positionRows } from './PositionPage.ts';
import { SizePage, sizeRows } from './SizePage.ts';
import { TextBoxPage, textBoxRows } from './TextBoxPage.ts';
import { TurnPage, turnRows } from './TurnPage.ts';
import { advancedTexts as t } from './texts.ts';
import { WrappingPage, wrappingRows } from './WrappingPage.ts';

export interface DrawingSize {
  readonly width: number;
  readonly height: number;
}

export interface ImageSettingsOptions {
  readonly api: FrameApi;
  /** What the selected drawings have in common. */
  readonly imageProps: kwe_CImgProperty;
  readonly kinds: readonly DrawingKind[];
  /** The largest size, in centimetres. */
  readonly sizeMax?: DrawingSize;
  /** The size as it was made, in millimetres. */
  readonly sizeOriginal?: DrawingSize | null;
  /** The labels and axes, where one chart is selected. */
  readonly chart?: ChartDetails | null;
  /** Gets what was changed, and only that. */
  handler(changed: kwe_CImgProperty): void;
}

const titles = { image: 'textPicture', shape: 'textShape', chart: 'textChart', table: 'textDrawing' } as const;
const inUnit = ({ width, height }: DrawingSize): DrawingSize => ({
  width: Metric.fnRecalcFromMM(width),
  height: Metric.fnRecalcFromMM(height),
});

/**
 * One of the four being set is enough: they are compared with null alone, so a false AllowOverlap
 * still counts as standing in a text.
 */
const standsInText = ({ WrappingStyle, PositionH, Paddings, AllowOverlap }: kwe_CImgProperty): boolean =>
  [WrappingStyle, PositionH, Paddings, AllowOverlap].some((value) => value !== null);

/** All settings of the selected pictures, shapes or charts: those that they have where they stand. */
export class ImageSettingsAdvanced extends FieldsDialog {
  protected override readonly lengthStep = 0.01;
  readonly api: FrameApi;
  readonly _originalProps: kwe_CImgProperty;
  readonly _changedProps = new kwe_CImgProperty();
  /** The sizes in the unit that people read. */
  sizeMax!: DrawingSize;
  sizeOriginal: DrawingSize | null = null;
  readonly #own: ImageSettingsOptions;
  /** The pages that may hold what can't be taken. */
  readonly #chartPages: { caption: string; page: ChartSeriesPage | ChartAxisPage }[] = [];

  constructor(options: ImageSettingsOptions) {
    const { imageProps: settings, kinds, api, chart, handler } = options;
    const { ShapeProperties: look } = settings;
    const isInText = standsInText(settings);
    // One chart among the kinds is enough to drop the turning and line pages for the whole
    // selection.
    const isTurned = !kinds.includes('chart');
    const hasLine = isTurned && !look?.isFromSmartArtInternal;
    // An item stands where its diagram puts it.
    const hasPlace = !look?.isFromSmartArtInternal || settings.Position !== null;
    const hasEnds = look?.stroke?.canChangeArrows === true;
    const hasText = look?.canHoldText === true;
    const { axes = [] } = chart ?? {};
    // Captions run in the order of the axes; the index joins an axis to its caption, its rows and
    // its page object.
    const captions = axisCaptions(axes);
    const page = (id: string, caption: string, content: DialogPage['content']): DialogPage => ({
      id: `id-adv-image-${id}`,
      caption,
      content,
    });
    // A single kind gets its own title, several share the general one. The kinds also make the
    // storage key: image and shape give image-shape-settings-adv-category, so another order of the
    // same kinds is another key.
    super({
      title: t[kinds.length === 1 ? titles[kinds[0]!] : 'textDrawing'],
      contentWidth: 400,
      contentStyle: 'min-height: 330px',
      storageName: `${kinds.join('-')}-settings-adv-category`,
      buttons: ['ok', 'cancel'],
      pages: [
        page('size', t.textSize, sizeRows(isInText)),
        ...(isTurned ? [page('turn', t.textTurn, turnRows())] : []),
        ...(isInText
          ? [page('wrap', t.textWrapping, wrappingRows()), page('position', t.textPosition, positionRows())]
          : hasPlace
            ? [page('position', t.textPosition, placeRows(settings.CellAnchor !== null))]
            : []),
        ...(hasLine ? [page('line', hasEnds ? t.textLineAndArrows : t.textLine, lineRows(hasEnds))] : []),
        ...(chart ? [page('labels', chartTexts.textLabels, chartLabelsRows())] : []),
        ...(chart?.series.length ? [page('series', chartTexts.textSeries, chartSeriesRows())] : []),
        ...axes.map((axis, index) => page(`axis-${index}`, captions[index]!, chartAxisRows(axis, index))),
        ...(hasText ? [page('text', t.textTextBox, textBoxRows(isInText))] : []),
        page('alternative', t.textAlternative, alternativeRows()),
      ],
      // Reads this, so it must not be called until super has returned. True comes back only where
      // a chart page refuses; the changes then stay here and the caller hears nothing.
      handler: (result) => {
        if (result !== 'ok') return false;
        const refusing = this.#chartPages.find(({ page }) => !page.isComplete());
        if (refusing) {
          // The page is found by its caption, so captions must differ: with two alike, the first
          // one would open.
          this.setActiveCategory(this.btnsCategory.findIndex((button) => button.caption === refusing.caption));
          return true;
        }
        handler(this._changedProps);
        return false;
      },
    });
    this.#own = options;
    this.api = api;
    this._originalProps = settings;
    // Must come after the options are kept and before SizePage is made, which reads sizeMax and
    // sizeOriginal in its constructor.
    this.updateMetricUnit();
    // The merge is shallow: a nested value such as Position replaces the earlier one whole, so a
    // page has to hand over complete objects.
    const change = (values: Partial<kwe_CImgProperty>): void => {
      Object.assign(this._changedProps, values);
    };
    const size = new SizePage(this, isInText, change);
    if (isTurned) new TurnPage(this, settings, change);
    if (isInText) {
      const position = new PositionPage(this, settings, change);
      // The callback calls show, which is declared below and reads wrapping, so it must not run
      // while WrappingPage is still being built.
      const wrapping = new WrappingPage(this, settings, (values) => {
        change(values);
        show();
      });
      const show = (): void => {
        position.setFloating(wrapping.isFloating);
        size.setFloating(wrapping.isFloating);
      };
      show();
    } else if (hasPlace) {
      const { CellAnchor } = settings;
      new PlacePage(this, settings.Position, (Position) => change({ Position }), CellAnchor !== null);
      if (CellAnchor !== null) makeCellAnchor(this, CellAnchor, (anchor) => change({ CellAnchor: anchor }));
    }
    if (hasLine) new LinePage(this, look?.stroke ?? null, (values) => this.#changeLine(values));
    if (hasText) new TextBoxPage(this, look!, (values) => this.#changeLook(values), isInText);
    if (chart) {
      // Takes no values: it puts the chart object itself among the changes, so the chart pages
      // must write their edits into that object.
      const changeChart = (): void => change({ ChartProperties: chart });
      new ChartLabelsPage(this, chart, changeChart);
      if (chart.series.length)
        this.#chartPages.push({
          caption: chartTexts.textSeries,
          page: new ChartSeriesPage(this, api, chart, changeChart),
        });
      for (const [index, caption] of captions.entries())
        this.#chartPages.push({ caption, page: new ChartAxisPage(this, api, chart, index, changeChart) });
    }
    new AlternativePage(this, settings, change);
  }

  #changeLook(values: Partial<kwe_CShapeProperty>): void {
    // Made on first need and then reused, so edits of the text box and the line gather in one
    // object.
    this._changedProps.ShapeProperties ??= new kwe_CShapeProperty();
    Object.assign(this._changedProps.ShapeProperties, values);
  }

  #changeLine(values: Partial<kwe_CStroke>): void {
    // An earlier stroke is extended, not replaced: after a new cap and then a new join, the one
    // stroke holds both.
    this.#changeLook({
      stroke: Object.assign(this._changedProps.ShapeProperties?.stroke ?? new kwe_CStroke(), values),
    });
  }

  override updateMetricUnit(): void {
    super.updateMetricUnit();
    // Both sizes are converted from the options each time, so changing units back and forth adds
    // up no rounding. A maximum of 50 centimetres becomes 500 millimetres first; without one, the
    // longest side depends on whether the drawings stand in a text.
    const { sizeMax, sizeOriginal, imageProps } = this.#own;
    const longest = standsInText(imageProps) ? longestLength : longestSide;
    // Centimetres are ten millimetres each.
    this.sizeMax = inUnit({
      width: sizeMax ? sizeMax.width * 10 : longest,
      height: sizeMax ? sizeMax.height * 10 : longest,
    });
    this.sizeOriginal = sizeOriginal ? inUnit(sizeOriginal) : null;
  }
}
