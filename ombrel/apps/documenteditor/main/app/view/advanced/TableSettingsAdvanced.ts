/*
 * Puts together the dialog with all settings of a table and hands over the changes when the user
 * confirms. The constructor first gives the markup of the pages to the base class, then creates
 * the page objects, which fill that markup with fields. They all read the same settings and write
 * to the same `_changedProps`, so nothing reaches the document before `ok`. A table on a slide
 * gets pages for size and place, where one in a text gets pages for the whole table and for
 * wrapping.
 */
import { longestLength } from '#pravik/common/base/units.ts';
import { CTableProp } from '#pravik/word/interface/tableRecords.ts';
import { html, type Markup } from '../../../../../common/main/lib/core/markup.ts';
import { Metric } from '../../../../../common/main/lib/util/Metric.ts';
import { AlternativePage, alternativeRows } from '../../../../../common/main/lib/view/advanced/AlternativePage.ts';
import type { DrawingSize } from '../../../../../common/main/lib/view/advanced/ImageSettingsAdvanced.ts';
import { PlacePage, placeRows } from '../../../../../common/main/lib/view/advanced/PlacePage.ts';
import { advancedTexts } from '../../../../../common/main/lib/view/advanced/texts.ts';
import { type DialogPage, FieldsDialog, fieldRow } from '../../../../../common/main/lib/view/FieldsDialog.ts';
import { fitSides } from '../../../../../common/main/lib/view/settings/fitSides.ts';
import type { TextEditorApi } from '../../engine.ts';
import { BordersPage, bordersRows } from './BordersPage.ts';
import { CellPage, cellRows } from './CellPage.ts';
import { TablePlacePage, tablePlaceRows } from './TablePlacePage.ts';
import { tableTexts as t } from './texts.ts';
import { WholeTablePage, wholeTableRows } from './WholeTablePage.ts';

export interface TableSettingsOptions {
  readonly api: TextEditorApi;
  readonly tableProps: CTableProp;
  /** The largest size, in centimetres. */
  readonly sizeMax?: DrawingSize;
  /** Gets what was changed, and only that. */
  handler(changed: CTableProp): void;
}

const sizeRows = (): Markup => html`<div class="setting-columns">
    ${fieldRow(advancedTexts.textWidth, 'width')}${fieldRow(advancedTexts.textHeight, 'height')}
  </div>
  <div class="setting-checks"><div class="keep-ratio"></div></div>`;

/** All settings of a table in a text, or on a slide, where it is a drawing with a size and a place. */
export class TableSettingsAdvanced extends FieldsDialog {
  readonly _originalProps: CTableProp;
  /**
   * Starts empty and is filled only by the pages. Any button other than `ok` leaves it unused.
   */
  readonly _changedProps = new CTableProp();
  /** In the unit that people read. */
  sizeMax!: DrawingSize;
  /**
   * Kept in centimetres, as given, so that `sizeMax` can be worked out again from it whenever the
   * unit changes.
   */
  readonly #sizeMax: DrawingSize;

  constructor({ api, tableProps: settings, sizeMax, handler }: TableSettingsOptions) {
    // A frame width exists only for a table on a slide, and this is what tells the two cases
    // apart. It is worked out before `super`, because the list of pages and the storage name
    // depend on it.
    const isOnSlide = settings.FrameWidth !== undefined;
    const page = (id: string, caption: string, content: Markup): DialogPage => ({
      id: `id-adv-table-${id}`,
      caption,
      content,
    });
    super({
      title: t.textTitle,
      contentWidth: 420,
      contentStyle: 'min-height: 400px',
      storageName: isOnSlide ? 'pe-table-settings-adv-category' : 'de-table-settings-adv-category',
      buttons: ['ok', 'cancel'],
      pages: [
        ...(isOnSlide
          ? [page('size', advancedTexts.textSize, sizeRows()), page('place', advancedTexts.textPosition, placeRows())]
          : [page('table', t.textTable, wholeTableRows())]),
        page('cell', t.textCell, cellRows(isOnSlide)),
        ...(isOnSlide ? [] : [page('wrapping', advancedTexts.textWrapping, tablePlaceRows(settings))]),
        page('borders', t.textBorders, bordersRows()),
        page('alternative', advancedTexts.textAlternative, alternativeRows()),
      ],
      // May mention `this` before the base constructor has finished only because it runs later,
      // when a button is pressed.
      handler: (result) => {
        if (result === 'ok') handler(this._changedProps);
      },
    });
    const changed = this._changedProps;
    this._originalProps = settings;
    // `longestLength` is in millimetres, so it is divided by 10 to match the centimetres of the
    // option.
    this.#sizeMax = sizeMax ?? { width: longestLength / 10, height: longestLength / 10 };
    // Reads `#sizeMax` and sets `sizeMax`, so it has to stand after the line above and before
    // `#makeSize`, which limits the fields by it.
    this.updateMetricUnit();
    // These two pages are kept in variables because the page of the whole table reports to them: a
    // spacing changes which lines the preview shows, and new table margins show in cells that use
    // them.
    const borders = new BordersPage(this, api, settings, changed);
    const cells = new CellPage(this, settings, changed, isOnSlide);
    if (isOnSlide) {
      this.#makeSize();
      const { FrameX: X = null, FrameY: Y = null } = settings;
      new PlacePage(this, { X, Y }, (place) => {
        // A null coordinate is one without a value, and is not written.
        if (place.X !== null) changed.put_FrameX(place.X);
        if (place.Y !== null) changed.put_FrameY(place.Y);
      });
    } else {
      new WholeTablePage(this, settings, changed, {
        onSpaced: (isSpaced) => borders.setSpaced(isSpaced),
        onMargins: () => cells.followTable(),
      });
      new TablePlacePage(this, settings, changed);
    }
    const { Title = null, Description = null } = settings;
    new AlternativePage(this, { Title, Description }, (texts) => Object.assign(changed, texts));
  }

  override updateMetricUnit(): void {
    super.updateMetricUnit();
    const { width, height } = this.#sizeMax;
    // Centimetres become millimetres before the conversion: a limit of 5 is passed on as 50, which
    // is about 1.97 when the unit is inches.
    this.sizeMax = { width: Metric.fnRecalcFromMM(width * 10), height: Metric.fnRecalcFromMM(height * 10) };
  }

  /** The frame that the table has on a slide. */
  #makeSize(): void {
    const { FrameWidth = 0, FrameHeight = 0, FrameLockAspect = false } = this._originalProps;
    const changed = this._changedProps;
    // Kept apart from the settings because the box can change it while `resize` goes on using it.
    let isRatioKept = FrameLockAspect;
    // The ratio is that of the frame when the dialog opened, so repeated changes do not add up
    // rounding errors. In a frame of 100 by 50 mm, a new width of 120 goes to `fitSides` with a
    // ratio of 0.5, and the height follows. Without a kept ratio the other side is null and is not
    // written.
    const resize = (length: number, isWidth: boolean): void => {
      const ratio = isWidth ? FrameHeight / FrameWidth : FrameWidth / FrameHeight;
      const most = { own: longestLength, other: longestLength };
      const { own, other } = isRatioKept ? fitSides(length, ratio, most) : { own: length, other: null };
      const [w, h] = isWidth ? [own, other] : [other, own];
      if (w !== null) changed.put_FrameWidth(w);
      if (h !== null) changed.put_FrameHeight(h);
      // Both fields are shown again, since the other side may have followed and the typed one may
      // have been limited. A side that was not changed shows its first length.
      this.showLength(width, changed.FrameWidth ?? FrameWidth);
      this.showLength(height, changed.FrameHeight ?? FrameHeight);
    };
    const width = this.lengthField('width', advancedTexts.textWidth, FrameWidth, (length) => resize(length, true));
    const height = this.lengthField('height', advancedTexts.textHeight, FrameHeight, (length) => resize(length, false));
    // The limit of a field is in the unit it shows, hence `sizeMax` and not `#sizeMax`.
    width.setMaxValue(this.sizeMax.width);
    height.setMaxValue(this.sizeMax.height);
    // Ticking the box does not resize the frame; the ratio takes effect with the next length that
    // is typed.
    this.checkField('keep-ratio', advancedTexts.textKeepRatio, FrameLockAspect, (isKept) => {
      isRatioKept = isKept;
      changed.put_FrameLockAspect(isKept);
    });
  }
}
