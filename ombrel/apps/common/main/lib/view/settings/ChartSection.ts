/*
 * Links the chart rows of a settings panel with the engine. A control that is used sends its
 * setting to the engine, after which show reads all settings back, so the rows follow what the
 * engine holds and not what was asked for. Pictures of types and styles can come later through
 * callbacks, and are matched to the type or record they belong to. While linked data is being
 * updated, the buttons that would interfere are locked.
 */
import { c_oKweChartLegendShowSettings as legends } from '#pravik/common/base/codes/charts.ts';
import type { ChartSettings } from '#pravik/common/charts/commands/chartSettings.ts';
import type { CStyleImage } from '#pravik/common/images/CStyleImage.ts';
import type { Button } from '../../component/Button.ts';
import { CheckBox } from '../../component/fields/CheckBox.ts';
import { ComboBox } from '../../component/fields/ComboBox.ts';
import { InputField } from '../../component/fields/InputField.ts';
import { InputFieldBtn } from '../../component/fields/InputFieldBtn.ts';
import { Keys } from '../../component/keys.ts';
import { DataViewControl } from '../../component/lists/DataView.ts';
import { DataViewStore, type ItemRecord } from '../../component/stores.ts';
import { html, type Markup } from '../../core/markup.ts';
import { NotificationCenter } from '../../core/NotificationCenter.ts';
import { chartData } from '../../util/chartData.ts';
import { texts } from '../../util/Locale.ts';
import { cellsEngineOf, pickCells } from '../import/pickCells.ts';
import { makeChartMenu } from './chartMenu.ts';
import { type PanelApi, type PanelBase, row } from './PanelBase.ts';

const t = texts('Common.Views.ChartSection', {
  textType: 'Type',
  textStyle: 'Style',
  textOneStyle: 'Style {0}',
  textTitle: 'Title',
  textCells: 'Cells',
  textSwitch: 'Switch rows and columns',
  textEdit: 'Edit data',
  textUpdateLink: 'Update linked data…',
  textRemoveLink: 'Remove link',
  textLegend: 'Legend',
  textNone: 'None',
  textLeft: 'Left',
  textTop: 'Top',
  textRight: 'Right',
  textBottom: 'Bottom',
  textTopRight: 'Top right',
  textLeftOverlay: 'Left, over the plot',
  textRightOverlay: 'Right, over the plot',
  textLabels: 'Values at the points',
});

/**
 * The class names are the places that ChartSection asks the panel for, so this markup has to be in
 * the panel before the section is made, and a renamed class has to change there too.
 */
export const chartRows = (): Markup => html`<div class="setting-group chart-rows">
  <div class="setting"><span>${t.textType}</span><img class="chart-type-picture" width="40" height="30" alt="" hidden></div>
  <div class="setting"><span class="chart-type"></span></div>
  <div class="chart-source">
    ${row(t.textCells, 'chart-cells field')}
    <div class="setting"><span class="chart-switch"></span></div>
  </div>
  <div class="setting chart-edit-row"><span class="chart-edit"></span></div>
  <div class="chart-link-row">
    <div class="setting"><small class="chart-link-source"></small></div>
    <div class="setting"><span class="chart-link-update"></span></div>
    <div class="setting"><span class="chart-link-remove"></span></div>
  </div>
  <div class="chart-style-row"><span>${t.textStyle}</span><div class="chart-style"></div></div>
  ${row(t.textTitle, 'chart-title field')}
  ${row(t.textLegend, 'chart-legend field')}
  <div class="setting"><span class="chart-labels"></span></div>
</div>`;

/**
 * Pairs of the engine's code and its text, in the order in which the list offers them.
 */
const legendPlaces: readonly (readonly [number, string])[] = [
  [legends.none, t.textNone],
  [legends.right, t.textRight],
  [legends.bottom, t.textBottom],
  [legends.top, t.textTop],
  [legends.left, t.textLeft],
  [legends.topRight, t.textTopRight],
  [legends.rightOverlay, t.textRightOverlay],
  [legends.leftOverlay, t.textLeftOverlay],
];

/** So many lines of a title are seen at once. */
const mostLines = 3;

/** The rows for what a chart shows, and how. */
export class ChartSection {
  readonly #type: Button;
  /**
   * The type shown last. The type menu reads it through a function, and a late picture is checked
   * against it.
   */
  #currentType: number | undefined;
  readonly #styles = new DataViewStore();
  /**
   * The type whose previews fill the style store. It is kept apart from the current type because
   * show updates that one first, and showStyles would then never see a difference.
   */
  #shownType: number | undefined;
  readonly #cells: InputField;
  readonly #title: InputField;
  readonly #legend: ComboBox;
  readonly #labels: CheckBox;
  readonly #edit: Button;
  readonly #update: Button;
  /** Linked data is on its way. */
  #isUpdating = false;

  constructor(private readonly panel: PanelBase<PanelApi, object>) {
    const combo = (name: string, ariaLabel: string, onChosen: (value: number) => void): ComboBox => {
      const box = new ComboBox({ el: panel.place(name), ariaLabel, editable: false, takeFocusOnClose: true, data: [] });
      box.on('selected', () => onChosen(Number(box.getValue())));
      return panel.lock(box);
    };
    // Gets functions instead of values, so the menu reads the engine and the type of the moment it
    // needs them.
    const kinds = makeChartMenu(
      () => panel.api,
      (type) => this.#set({ type }),
      () => this.#currentType,
    );
    this.#type = panel.button('chart-type', { cls: 'dlg-btn', caption: ' ', hint: t.textType, menu: kinds });
    const gallery = new DataViewControl({
      el: panel.place('chart-style'),
      ariaLabel: t.textStyle,
      store: this.#styles,
      // A style whose picture hasn't come yet has an empty element in its place.
      itemTemplate: ({ imageUrl }) =>
        imageUrl ? html`<img src="${imageUrl}" width="72" height="54" alt="">` : html`<i></i>`,
    });
    panel
      .lock(gallery)
      .on('item:click', (_view: unknown, _item: unknown, record: ItemRecord) =>
        this.#set({ style: Number(record.get('value')) }),
      );
    // Names count from 1 and record values from 0: a picture named "3" goes to the record with
    // value 2. One without a matching record is passed over.
    panel.api?.kwe_registerCallback('kwe_onAddChartStylesPreview', (styles: readonly CStyleImage[]) => {
      for (const one of styles)
        this.#styles.findWhere({ value: Number(one.kwe_getName()) - 1 })?.set({ imageUrl: one.kwe_getImage() });
    });
    this.#legend = combo('chart-legend', t.textLegend, (legend) => this.#set({ legend }));
    this.#legend.setData(legendPlaces.map(([value, displayValue]) => ({ value, displayValue })));
    this.#cells = panel.lock(
      new InputFieldBtn({
        el: panel.place('chart-cells'),
        ariaLabel: t.textCells,
        allowBlank: true,
      }),
    );
    // Runs for typed and for picked cells alike. The range is set first, so show then puts the
    // engine's own range into the field.
    const showCells = (): void => {
      this.panel.api?.kwe_setChartRange(this.#cells._input.value);
      this.show();
      this.panel.complete();
    };
    this.#cells.on('changed:after', showCells);
    this.#cells.on('button:click', () => {
      const cells = cellsEngineOf(this.panel.api);
      const { left, top } = this.panel.el.getBoundingClientRect();
      // The picker opens 300 pixels to the left of the panel but not beyond the window's edge: a
      // panel at 1000 gives 700, one at 200 gives 0. A null result leaves the range as it is.
      if (cells)
        pickCells(cells, this.#cells._input.value, true, [Math.max(0, left - 300), top], (text) => {
          if (text === null) return;
          this.#cells.setValue(text);
          showCells();
        });
    });
    panel.button('chart-switch', { cls: 'dlg-btn', caption: t.textSwitch }).on('click', () => {
      this.panel.api?.kwe_switchChartData();
      this.show();
      this.panel.complete();
    });
    this.#edit = panel.button('chart-edit', { cls: 'dlg-btn', caption: t.textEdit });
    this.#edit.on('click', async () => {
      // The panel completes only after the engine's promise has resolved.
      await panel.api?.kwe_editChartData();
      this.panel.complete();
    });
    this.#update = panel.button('chart-link-update', { cls: 'dlg-btn', caption: t.textUpdateLink });
    this.#update.on('click', () => {
      // Asked for at the press, so a link that has gone meanwhile triggers nothing.
      const link = this.panel.api?.kwe_getChartLink();
      if (link) NotificationCenter.trigger('data:updatereferences', [link]);
    });
    // Only the flag and the locks change here; the other rows wait for the next show.
    NotificationCenter.on('data:updating', (isUpdating: boolean) => {
      this.#isUpdating = isUpdating;
      this.#lockSource();
    });
    panel.button('chart-link-remove', { cls: 'dlg-btn', caption: t.textRemoveLink }).on('click', () => {
      this.panel.api?.kwe_removeChartLink();
      this.show();
      this.panel.complete();
    });
    // Titles can have several lines, which a field for one would join.
    this.#title = panel.lock(
      new InputField({ el: panel.place('chart-title'), ariaLabel: t.textTitle, allowBlank: true, rows: 1 }),
    );
    // Return alone leaves the field if its text differs from the accepted value, and adds no line
    // in either case. Together with Shift it passes through and starts a new line.
    this.#title.on('keypress:before', (field: InputField, event: KeyboardEvent) => {
      if (event.keyCode !== Keys.RETURN || event.shiftKey) return;
      event.preventDefault();
      if (field._input.value !== field.getValue()) field._input.blur();
    });
    this.#title.on('changed:after', () => this.#set({ title: this.#title.getValue().trim() }));
    this.#labels = panel.lock(new CheckBox({ el: panel.place('chart-labels'), labelText: t.textLabels }));
    this.#labels.on('change', () => this.#set({ hasLabels: this.#labels.isChecked() }));
  }

  /**
   * Callers pass just the setting that was touched, as in a legend code alone, and the others
   * aren't mentioned to the engine.
   */
  #set(settings: ChartSettings): void {
    this.panel.api?.kwe_setChartSettings(settings);
    // What was refused is shown as it was.
    this.show();
    this.panel.complete();
  }

  /**
   * Without an engine or chart settings it returns at once and the rows keep what they showed.
   * Otherwise the type goes before the styles, and values the engine leaves undefined get a
   * neutral display.
   */
  show(): void {
    const { api } = this.panel;
    const settings = api?.kwe_getChartSettings();
    if (!api || !settings) return;
    const { type, style, title, legend, hasLabels } = settings;
    const cells = api.kwe_getChartRange();
    // A range of null means there are no cells to show, so the button that switches rows and
    // columns hides along with the field.
    this.panel.place('chart-source').hidden = cells === null;
    this.#cells.showValue(cells);
    this.panel.place('chart-edit-row').hidden = !api.kwe_canEditChartData();
    const link = api.kwe_getChartLink();
    this.panel.place('chart-link-row').hidden = link === null;
    this.panel.place('chart-link-source').textContent = link?.kwe_getSource() ?? '';
    this.#lockSource();
    this.#showType(api, type);
    this.#showStyles(api, type, style);
    this.#title.showValue(title);
    // The field grows with the title up to the limit: two lines give 2 rows, five give 3, and a
    // missing title gives 1.
    this.#title._input.setAttribute('rows', String(Math.min(title?.split('\n').length ?? 1, mostLines)));
    this.#legend.setValue(legend ?? null);
    // An undefined value is neither yes nor no, and the box shows it as such.
    this.#labels.setValue(hasLabels ?? 'indeterminate', true);
  }

  #showType(api: PanelApi, type: number | undefined): void {
    // The panel may be shown often; without this the picture would be hidden and drawn anew each
    // time.
    if (type === this.#currentType) return;
    this.#currentType = type;
    const kind = chartData.getChartData().find((one) => one.type === type);
    this.#type.setCaption(kind?.tip ?? t.textType);
    const picture = this.panel.place('chart-type-picture') as HTMLImageElement;
    picture.hidden = true;
    if (type === undefined) return;
    void api.kwe_drawChartKinds([type], (drawn, { imageUrl }) => {
      // Another type may have been shown while this one was drawn; its picture must not be covered
      // by the older one.
      if (drawn !== this.#currentType) return;
      picture.src = imageUrl;
      picture.hidden = false;
    });
  }

  /** Nobody changes linked data, or asks for it again, while it is on its way. */
  #lockSource(): void {
    const { DisabledControls } = this.panel._state;
    const isLinked = this.panel.api?.kwe_getChartLink() !== null;
    // A chart without a link can still be edited while data is updated, whereas asking for an
    // update is locked in any case until the current one ends.
    this.#edit.setDisabled(DisabledControls || (this.#isUpdating && isLinked));
    this.#update.setDisabled(DisabledControls || this.#isUpdating);
  }

  /**
   * The records are rebuilt only for another type, but the selection is renewed with each call,
   * since the style can change while the type stays.
   */
  #showStyles(api: PanelApi, type: number | undefined, current: number | undefined): void {
    if (type !== this.#shownType) {
      this.#shownType = type;
      const previews = type === undefined ? [] : api.kwe_getChartPreviews(type);
      // The position in the list becomes the value, which is also the style number sent when a
      // record is clicked.
      this.#styles.reset(
        previews.map((one, value) => ({
          value,
          tip: t.textOneStyle.replace('{0}', one.kwe_getName()),
          imageUrl: one.kwe_getImage(),
        })),
      );
      // Called after the store is filled, since the callback in the constructor looks for its
      // records there.
      if (type !== undefined) api.kwe_generateChartPreviews(type);
    }
    // With no type, or no previews for it, the whole row disappears.
    this.panel.place('chart-style-row').hidden = this.#styles.length === 0;
    for (const record of this.#styles) record.set({ selected: record.get('value') === current });
  }
}
