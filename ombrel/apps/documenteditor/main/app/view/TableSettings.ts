import type { TableStylePreview } from '#pravik/word/api/tableSettingsApi.ts';
import { CBorders, kwe_CTextBorder } from '#pravik/word/interface/paragraphRecords.ts';
import { CBackground, CTableProp, CTablePropLook } from '#pravik/word/interface/tableRecords.ts';
import { BaseView } from '../../../../common/main/lib/component/BaseView.ts';
import { Button } from '../../../../common/main/lib/component/Button.ts';
import { ButtonColored } from '../../../../common/main/lib/component/ButtonColored.ts';
import { CheckBox } from '../../../../common/main/lib/component/CheckBox.ts';
import { ComboBox } from '../../../../common/main/lib/component/ComboBox.ts';
import { DataViewControl } from '../../../../common/main/lib/component/DataView.ts';
import { Menu } from '../../../../common/main/lib/component/Menu.ts';
import type { MenuItem } from '../../../../common/main/lib/component/MenuItem.ts';
import { MetricSpinner } from '../../../../common/main/lib/component/MetricSpinner.ts';
import { DataViewStore, type ItemRecord } from '../../../../common/main/lib/component/stores.ts';
import { element, html } from '../../../../common/main/lib/core/markup.ts';
import { type Lockable, lockControls } from '../../../../common/main/lib/util/lockControls.ts';
import { Metric } from '../../../../common/main/lib/util/Metric.ts';
import { type PaletteColor, type PaletteThemeColor, ThemeColor } from '../../../../common/main/lib/util/ThemeColor.ts';
import type { TextEditorApi } from '../engine.ts';
import { SplitCellsDialog } from './SplitCellsDialog.ts';
import { tableSettingsTexts as t } from './tableSettingsTexts.ts';

/** The parts of a style, by the numbers of their check boxes. */
const lookParts = [
  ['FirstRow', 'textHeader'],
  ['LastRow', 'textTotal'],
  ['BandHor', 'textBanded'],
  ['FirstCol', 'textFirst'],
  ['LastCol', 'textLast'],
  ['BandVer', 'textBandedColumns'],
] as const;

/** The letters name the sides that a button sets. */
const borderButtons = [
  ['lrtbcm', 'btn-border-all', 'tipAll'],
  ['lrtb', 'btn-border-out', 'tipOuter'],
  ['cm', 'btn-border-in', 'tipInner'],
  ['', 'btn-border-no', 'tipNone'],
  ['t', 'btn-border-top', 'tipTop'],
  ['b', 'btn-border-bottom', 'tipBottom'],
  ['l', 'btn-border-left', 'tipLeft'],
  ['r', 'btn-border-right', 'tipRight'],
] as const;
const borderSides = { l: 'Left', t: 'Top', r: 'Right', b: 'Bottom', c: 'InsideV', m: 'InsideH' } as const;
type BorderSide = (typeof borderSides)[keyof typeof borderSides];

/** Border widths in points. */
const borderWidths = [0.5, 1, 1.5, 2.25, 3, 4.5, 6];
const millimetresPerPoint = 25.4 / 72;

/** The commands of the menu, in its order; the last one asks first. */
const editCommands = [
  ['selectRow', 'selectRowText'],
  ['selectColumn', 'selectColumnText'],
  ['selectCell', 'selectCellText'],
  ['selectTable', 'selectTableText'],
  ['addRowAbove', 'insertRowAboveText'],
  ['addRowBelow', 'insertRowBelowText'],
  ['addColumnLeft', 'insertColumnLeftText'],
  ['addColumnRight', 'insertColumnRightText'],
  ['remRow', 'deleteRowText'],
  ['remColumn', 'deleteColumnText'],
  ['remTable', 'deleteTableText'],
  ['MergeCells', 'mergeCellsText'],
] as const;
/** A line stands before these. */
const groupStarts = new Set([4, 8, 11]);

/** The settings of the table at the cursor. */
export class TableSettings extends BaseView {
  api: TextEditorApi | null = null;
  _initSettings = true;
  _originalLook: CTablePropLook | null = null;
  CellColor: { Value: number; Color: PaletteColor } = { Value: 1, Color: 'transparent' };
  CellBorders = new CBorders();
  readonly _state = {
    Width: null as number | null,
    Height: null as number | null,
    TemplateId: null as string | null,
    beginPreviewStyles: false,
    previewStylesCount: -1,
    currentStyleFound: false,
    DisabledControls: false,
  };
  readonly lockedControls: Lockable[] = [];
  spinners: MetricSpinner[] = [];
  numWidth!: MetricSpinner;
  numHeight!: MetricSpinner;
  btnTableTemplate!: Button;
  btnBackColor!: ButtonColored;
  btnBorderColor!: ButtonColored;
  cmbBorderWidth!: ComboBox;
  mnuTableTemplatePicker: DataViewControl | null = null;
  readonly #templates = new DataViewStore();
  #checkBoxes: CheckBox[] = [];
  /** The look that the pictures of the styles show. */
  #drawnLook = '';

  constructor() {
    super({ alias: 'TableSettings' });
    this.setElement(
      element(html`<div class="settings-panel">
        <div class="panel-header"><h2>${t.textTitle}</h2><span class="panel-close"></span></div>
        <div class="settings-form">
          <div class="look-boxes">${lookParts.map(() => html`<div class="look-box"></div>`)}</div>
          <div class="setting"><span>${t.textTemplate}</span><span class="template"><span class="icon-template-table"></span></span></div>
          <div class="setting"><span>${t.textBackground}</span><span class="background"></span></div>
          <h3>${t.textBorders}</h3>
          <div class="setting"><span>${t.textBorderWidth}</span><span class="border-width"></span></div>
          <div class="setting"><span>${t.textBorderColor}</span><span class="border-color"></span></div>
          <div class="border-buttons"></div>
          <div class="setting"><span>${t.textWidth}</span><span class="width"></span></div>
          <div class="setting"><span>${t.textHeight}</span><span class="height"></span></div>
          <div class="edit"></div>
        </div>
      </div>`),
    );
  }

  setApi(api: TextEditorApi): this {
    this.api = api;
    api.kwe_registerCallback('kwe_onInitTableTemplates', () => this.onInitTableTemplates());
    api.kwe_registerCallback('kwe_onBeginTableStylesPreview', (count: number) => this.onBeginTableStylesPreview(count));
    api.kwe_registerCallback('kwe_onAddTableStylesPreview', (styles: readonly TableStylePreview[]) =>
      this.onAddTableStylesPreview(styles),
    );
    api.kwe_registerCallback('kwe_onEndTableStylesPreview', () => this.onEndTableStylesPreview());
    return this;
  }

  createDelayedElements(): void {
    if (!this._initSettings) return;
    this._initSettings = false;
    this.createDelayedControls();
    this.onInitTableTemplates();
  }

  private createDelayedControls(): void {
    new Button({
      parentEl: this.find('.panel-close'),
      cls: 'btn-toolbar',
      iconCls: 'btn-close',
      hint: t.textClose,
    }).on('click', () => this.fireEvent('panel:close'));
    this.#checkBoxes = [...this.el.querySelectorAll<HTMLElement>('.look-box')].map((el, type) => {
      const box = new CheckBox({ el, labelText: t[lookParts[type]![1]] });
      box.on('change', (field: CheckBox, value: string) => this.onCheckTemplateChange(type, field, value));
      return box;
    });
    this.makeTemplateButton();
    const colors: PaletteThemeColor[] =
      this.api?.kwe_getThemeColors().map(({ r, g, b }, effectId) => ({
        color: ThemeColor.getHexColor(r, g, b).toUpperCase(),
        effectId,
      })) ?? [];
    const colorButton = (slot: string, ariaLabel: string, color: string, transparent: boolean): ButtonColored => {
      const button = new ButtonColored({
        parentEl: this.find(slot),
        cls: 'btn-toolbar btn-color',
        colorLine: 'box',
        hint: ariaLabel,
        menu: true,
        color,
        palette: { transparent },
      });
      button.updateColors(colors);
      return button;
    };
    this.btnBackColor = colorButton('.background', t.textBackground, 'transparent', true);
    this.btnBackColor.on('color:select', (button: ButtonColored, color: PaletteColor) =>
      this.onColorsBackSelect(button, color),
    );
    this.btnBorderColor = colorButton('.border-color', t.textBorderColor, '000000', false);
    this.cmbBorderWidth = new ComboBox({
      el: this.find('.border-width'),
      editable: false,
      data: borderWidths.map((value) => ({
        value,
        displayValue: `${value} ${Metric.getMetricName(Metric.c_MetricUnits.pt)}`,
      })),
    });
    this.cmbBorderWidth.setValue(borderWidths[0]);
    for (const [letters, iconCls, hint] of borderButtons) {
      const button = new Button({ parentEl: this.find('.border-buttons'), cls: 'btn-toolbar', iconCls, hint: t[hint] });
      button.on('click', () => {
        this._UpdateBordersStyle(letters);
        this.apply((record) => {
          record.put_CellBorders(this.CellBorders);
          record.put_CellSelect(true);
        });
      });
      this.lockedControls.push(button);
    }
    const spinner = (slot: string, ariaLabel: string, set: 'put_ColumnWidth' | 'put_RowHeight'): MetricSpinner => {
      const range = { defaultUnit: 'cm', minValue: 0, maxValue: 55 };
      const made = new MetricSpinner({ el: this.find(slot), ...range, width: 90, ariaLabel });
      made.on('change', () => {
        const value = made.getNumberValue();
        if (value !== null) this.apply((record) => record[set](Metric.fnRecalcToMM(value)));
      });
      return made;
    };
    this.numWidth = spinner('.width', t.textWidth, 'put_ColumnWidth');
    this.numHeight = spinner('.height', t.textHeight, 'put_RowHeight');
    this.spinners = [this.numWidth, this.numHeight];
    const menu = new Menu({
      items: [
        ...editCommands.flatMap(([, caption], value) => [
          ...(groupStarts.has(value) ? [{ caption: '--' }] : []),
          { caption: t[caption], value },
        ]),
        { caption: t.splitCellsText, value: editCommands.length },
      ],
    });
    menu.on('item:click', (from: Menu, item: MenuItem, event?: Event) => this.onEditClick(from, item, event));
    const btnEdit = new Button({ parentEl: this.find('.edit'), cls: 'dlg-btn', caption: t.textEdit, menu });
    this.lockedControls.push(
      ...this.#checkBoxes,
      ...this.spinners,
      ...[btnEdit, this.btnTableTemplate, this.btnBackColor, this.btnBorderColor, this.cmbBorderWidth],
    );
    this.updateMetricUnit();
  }

  private makeTemplateButton(): void {
    const menu = new Menu({ items: [{ template: () => html`<div class="menu-picker"></div>` }] });
    menu.on('show:before', () => {
      this.requestStyles();
      if (this.mnuTableTemplatePicker) return;
      menu.makeItems();
      const picker = new DataViewControl({
        el: menu.menuRoot.querySelector<HTMLElement>('.menu-picker'),
        parentMenu: menu,
        cls: 'table-styles',
        store: this.#templates,
        itemTemplate: ({ imageUrl, name }) =>
          html`<img src="${imageUrl}" width="72" height="52" alt="${name}" title="${name}">`,
      });
      picker.on('item:click', (_view: unknown, _item: unknown, record: ItemRecord) =>
        this.apply((props) => props.put_TableStyle(String(record.get('templateId')))),
      );
      this.mnuTableTemplatePicker = picker;
      this.selectCurrentTableStyle();
    });
    this.btnTableTemplate = new Button({
      parentEl: this.find('.template'),
      cls: 'btn-toolbar',
      hint: t.textTemplate,
      menu,
    });
  }

  /** Sends a change, and gives the keys back to the document. */
  private apply(fill: (record: CTableProp) => void): void {
    if (this.api) {
      const record = new CTableProp();
      fill(record);
      this.api.tblApply(record);
    }
    this.fireEvent('editcomplete', [this]);
  }

  ChangeSettings(props: CTableProp | null): void {
    if (this._initSettings) this.createDelayedElements();
    if (!props) return;
    const look = props.get_TableLook() ?? null;
    this._originalLook = look;
    for (const [type, [part]] of lookParts.entries()) this.#checkBoxes[type]!.setValue(look?.[part] ?? false, true);
    this._state.Width = props.get_ColumnWidth() ?? null;
    this._state.Height = props.get_RowHeight() ?? null;
    this.showLengths();
    const style = props.get_TableStyle() ?? null;
    if (style === this._state.TemplateId) return;
    this._state.TemplateId = style;
    this.selectCurrentTableStyle();
  }

  onCheckTemplateChange(type: number, field: CheckBox, _newValue?: string, _oldValue?: string, _eOpts?: unknown): void {
    const look = this._originalLook ?? new CTablePropLook();
    const part = lookParts[type];
    if (part) look[part[0]] = field.getValue() === 'checked';
    this.apply((record) => record.put_TableLook(look));
  }

  onColorsBackSelect(_btn: ButtonColored, color: PaletteColor): void {
    this.CellColor = { Value: 1, Color: color };
    this.apply((record) => {
      const background = new CBackground();
      background.put_Value(color === 'transparent' ? 1 : 0);
      if (color !== 'transparent') background.put_Color(ThemeColor.getRgbColor(color));
      record.put_CellsBackground(background);
      record.put_CellSelect(true);
    });
  }

  onEditClick(menu: Menu, item: MenuItem, event?: Event): void {
    const value = Number(item.value);
    if (this.api) {
      const command = editCommands[value]?.[0];
      if (command) this.api[command]();
      else if (value === editCommands.length) {
        this.splitCells(menu, item, event);
        return;
      }
    }
    this.fireEvent('editcomplete', [this]);
  }

  splitCells(_menu?: Menu, _item?: MenuItem, _event?: Event): void {
    new SplitCellsDialog((columns, rows) => this.api?.SplitCell(columns, rows)).show();
  }

  // Lengths

  updateMetricUnit(): void {
    const isPoints = Metric.getCurrentMetric() === Metric.c_MetricUnits.pt;
    for (const spinner of this.spinners) {
      spinner.setDefaultUnit(Metric.getCurrentMetricName());
      spinner.setStep(isPoints ? 1 : 0.1);
    }
    this.showLengths();
  }

  private showLengths(): void {
    const { Width, Height } = this._state;
    for (const [index, length] of [Width, Height].entries())
      this.spinners[index]?.setValue(length === null ? '' : Metric.fnRecalcFromMM(length), true);
  }

  disableControls(disable: boolean): void {
    if (this._initSettings || disable === this._state.DisabledControls) return;
    this._state.DisabledControls = disable;
    lockControls('selection', disable, {}, this.lockedControls);
  }

  // Borders

  _UpdateBordersStyle(border: string): void {
    this.CellBorders = new CBorders();
    for (const [letter, side] of Object.entries(borderSides)) {
      if (border && !border.includes(letter)) continue;
      this.CellBorders[side] = new kwe_CTextBorder();
      this._UpdateBorderStyle(side, border !== '');
    }
  }

  _UpdateBorderStyle(side: BorderSide, visible: boolean): void {
    const border = this.CellBorders[side];
    if (!border) return;
    border.put_Value(visible ? 1 : 0);
    border.put_Size(Number(this.cmbBorderWidth.getValue()) * millimetresPerPoint);
    border.put_Color(ThemeColor.getRgbColor(this.btnBorderColor.color ?? '000000'));
  }

  // The gallery of styles

  /** The pictures show the present look: another one needs new ones. */
  private requestStyles(): void {
    const look = JSON.stringify(this._originalLook);
    if (look === this.#drawnLook) return;
    this.#drawnLook = look;
    this.api?.kwe_generateTableStyles(this._originalLook ?? undefined);
  }

  onInitTableTemplates(): void {
    this.#drawnLook = '';
    if (!this._initSettings) this.requestStyles();
  }

  onBeginTableStylesPreview(count: number): void {
    this.#templates.reset([]);
    Object.assign(this._state, { beginPreviewStyles: true, previewStylesCount: count, currentStyleFound: false });
  }

  onAddTableStylesPreview(styles: readonly TableStylePreview[]): void {
    this._state.beginPreviewStyles = false;
    for (const { id, name, image } of styles) this.#templates.add({ templateId: id, name, imageUrl: image });
    if (!this._state.currentStyleFound) this.selectCurrentTableStyle();
  }

  onEndTableStylesPreview(): void {
    if (!this._state.currentStyleFound) this.selectCurrentTableStyle();
    const picker = this.mnuTableTemplatePicker;
    if (!picker) return;
    picker.scroller?.update({ alwaysVisibleY: true });
    if (picker.isVisible()) picker.scrollToRecord(picker.getSelectedRec());
  }

  selectCurrentTableStyle(): void {
    const { TemplateId, beginPreviewStyles, previewStylesCount } = this._state;
    if (beginPreviewStyles) return;
    const store = this.#templates;
    const record =
      store.findWhere({ templateId: TemplateId }) ?? (store.length === previewStylesCount ? store.at(0) : undefined);
    if (!record) return;
    this._state.currentStyleFound = true;
    this.mnuTableTemplatePicker?.selectRecord(record, true);
    const icon = this.find('.icon-template-table');
    if (!icon) return;
    Object.assign(icon.style, {
      background: `url(${record.get('imageUrl')}) center / auto 52px no-repeat`,
      width: '72px',
      height: '52px',
    });
  }
}
