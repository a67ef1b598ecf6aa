/*
 * Builds the table panel and turns each choice in it into a fresh CTableProp record that goes to
 * tblApply with just the fields that changed. In the other direction, showProps takes the
 * properties of the table at the cursor and fills the check boxes, the fill colour and the style
 * picture. The style pictures arrive through callbacks in the order begin, add, end, and go into
 * one store that the gallery and the panel's icon share. The present look, turned into JSON, is
 * the key that tells whether those pictures are still right.
 */
import { longestLength, mmPerPoint } from '#pravik/common/base/units.ts';
import type { TableStylePreview } from '#pravik/word/api/tables/tableSettingsApi.ts';
import { CBorders, kwe_CTextBorder } from '#pravik/word/interface/paragraphRecords.ts';
import { CBackground, CTableProp, CTablePropLook } from '#pravik/word/interface/tableRecords.ts';
import type { Button } from '../../../../common/main/lib/component/Button.ts';
import type { ButtonColored } from '../../../../common/main/lib/component/ButtonColored.ts';
import { CheckBox } from '../../../../common/main/lib/component/fields/CheckBox.ts';
import { ComboBox } from '../../../../common/main/lib/component/fields/ComboBox.ts';
import type { MetricSpinner } from '../../../../common/main/lib/component/fields/MetricSpinner.ts';
import { DataViewControl } from '../../../../common/main/lib/component/lists/DataView.ts';
import { Menu } from '../../../../common/main/lib/component/menus/Menu.ts';
import type { MenuItem } from '../../../../common/main/lib/component/menus/MenuItem.ts';
import { DataViewStore, type ItemRecord } from '../../../../common/main/lib/component/stores.ts';
import { html, type Markup } from '../../../../common/main/lib/core/markup.ts';
import { Metric } from '../../../../common/main/lib/util/Metric.ts';
import { type PaletteColor, ThemeColor } from '../../../../common/main/lib/util/ThemeColor.ts';
import { PanelBase, row, showColor } from '../../../../common/main/lib/view/settings/PanelBase.ts';
import type { TextEditorApi } from '../engine.ts';
import { openTableSettings } from './advanced/openTableSettings.ts';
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
/**
 * The letters here must match those in borderButtons, since _UpdateBordersStyle tests each one
 * with includes. The values are the property names of CBorders, so 'cm' reaches InsideV and
 * InsideH.
 */
const borderSides = { l: 'Left', t: 'Top', r: 'Right', b: 'Bottom', c: 'InsideV', m: 'InsideH' } as const;
type BorderSide = (typeof borderSides)[keyof typeof borderSides];

/** Border widths in points. */
const borderWidths = [0.5, 1, 1.5, 2.25, 3, 4.5, 6];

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
  ['distributeRows', 'distributeRowsText'],
  ['distributeColumns', 'distributeColumnsText'],
  ['MergeCells', 'mergeCellsText'],
] as const;
/**
 * With 14 commands this is 13, the place of MergeCells. It holds only while merging stays last in
 * the list, and the item for splitting cells takes the next number, 14.
 */
const mergeCommand = editCommands.length - 1;
/** A line stands before these. */
const groupStarts = new Set([4, 8, 11, 13]);

/** The settings of the table at the cursor. */
export class TableSettings extends PanelBase<TextEditorApi, CTableProp> {
  /**
   * The look last given to showProps, or null when the table has none. Check boxes write into this
   * same object, and its JSON form is compared with the look of the pictures.
   */
  _originalLook: CTablePropLook | null = null;
  /**
   * The fill last picked in this panel. showProps shows the cell's own colour on the button
   * without touching this field.
   */
  CellColor: { Value: number; Color: PaletteColor } = { Value: 1, Color: 'transparent' };
  /**
   * Replaced as a whole at each press of a border button, so it describes that press and not the
   * borders the table has.
   */
  CellBorders = new CBorders();
  /**
   * Progress of the style pictures. The count starts at -1, which no store length can equal, so
   * selectCurrentTableStyle cannot fall back to the first style before a preview has begun.
   */
  override readonly _state = {
    TemplateId: null as string | null,
    beginPreviewStyles: false,
    previewStylesCount: -1,
    currentStyleFound: false,
    DisabledControls: false,
  };
  /**
   * This field and the controls after it marked with "!" get their values in
   * createDelayedControls; before that they are undefined in spite of their types.
   */
  numWidth!: MetricSpinner;
  numHeight!: MetricSpinner;
  btnTableTemplate!: Button;
  btnBackColor!: ButtonColored;
  btnBorderColor!: ButtonColored;
  cmbBorderWidth!: ComboBox;
  /**
   * Stays null until the gallery is opened for the first time, so code that uses it has to allow
   * for that.
   */
  mnuTableTemplatePicker: DataViewControl | null = null;
  /**
   * Filled by the preview callbacks whether or not the gallery exists yet, because the panel's
   * icon also takes its picture from here.
   */
  readonly #templates = new DataViewStore();
  /**
   * A box's place here is its number in lookParts; showProps and onCheckTemplateChange both rely
   * on that.
   */
  #checkBoxes: CheckBox[] = [];
  /** The look that the pictures of the styles show. */
  #drawnLook = '';

  constructor() {
    super('TableSettings', t.textTitle);
  }

  protected form(): Markup {
    // The class names are the hooks by which createDelayedControls finds the places for its
    // controls, for example look-box-0 for the header row. A name changed here must be changed
    // there too.
    return html`
      ${lookParts.map((_part, type) => html`<div class="setting"><span class="look-box-${type}"></span></div>`)}
      <div class="setting"><span>${t.textTemplate}</span><span class="template"><span class="icon-template-table"></span></span></div>
      ${row(t.textBackground, 'background')}
      <h3>${t.textBorders}</h3>
      ${row(t.textBorderWidth, 'border-width field')}
      ${row(t.textBorderColor, 'border-color')}
      <div class="setting"><span class="border-buttons"></span></div>
      ${row(t.textWidth, 'width field')}
      ${row(t.textHeight, 'height field')}
      <div class="setting"><span class="edit"></span></div>`;
  }

  override setApi(api: TextEditorApi): this {
    api.kwe_registerCallback('kwe_onInitTableTemplates', () => this.onInitTableTemplates());
    // New theme colours make all drawn pictures stale. They are asked for again at once only when
    // _initSettings is false; otherwise the next showStyle or opening of the gallery does it.
    api.kwe_registerCallback('kwe_onSendThemeColors', () => {
      this.onInitTableTemplates();
      if (!this._initSettings) this.requestStyles();
    });
    api.kwe_registerCallback('kwe_onBeginTableStylesPreview', (count: number) => this.onBeginTableStylesPreview(count));
    api.kwe_registerCallback('kwe_onAddTableStylesPreview', (styles: readonly TableStylePreview[]) =>
      this.onAddTableStylesPreview(styles),
    );
    api.kwe_registerCallback('kwe_onEndTableStylesPreview', () => this.onEndTableStylesPreview());
    return super.setApi(api);
  }

  protected createDelayedControls(): void {
    this.#checkBoxes = lookParts.map(([, caption], type) => {
      const box = new CheckBox({ el: this.place(`look-box-${type}`), labelText: t[caption] });
      box.on('change', (field: CheckBox, value: string) => this.onCheckTemplateChange(type, field, value));
      return this.lock(box);
    });
    this.makeTemplateButton();
    // The button is read when a colour is picked, not when this function is made, so the function
    // can be written before the button it refers to.
    const choose = (color: PaletteColor): void => this.onColorsBackSelect(this.btnBackColor, color);
    this.btnBackColor = this.colorButton('background', t.textBackground, choose, { transparent: true });
    // Picking a border colour changes nothing in the table by itself. The colour is read from the
    // button when a border button is pressed, just as the width is read from its list.
    this.btnBorderColor = this.colorButton('border-color', t.textBorderColor, () => undefined);
    this.btnBorderColor.setColor('000000');
    this.cmbBorderWidth = this.lock(
      new ComboBox({
        el: this.place('border-width'),
        editable: false,
        ariaLabel: t.textBorderWidth,
        data: borderWidths.map((value) => ({
          value,
          displayValue: `${value} ${Metric.getMetricName(Metric.c_MetricUnits.pt)}`,
        })),
      }),
    );
    this.cmbBorderWidth.setValue(borderWidths[0]);
    for (const [letters, iconCls, hint] of borderButtons)
      this.button('border-buttons', { iconCls, hint: t[hint] }).on('click', () => {
        // The borders must be rebuilt before the record is filled, since this call reads the width
        // and colour now chosen and leaves the result in CellBorders.
        this._UpdateBordersStyle(letters);
        this.apply((record) => {
          record.put_CellBorders(this.CellBorders);
          record.put_CellSelect(true);
        });
        this.complete();
      });
    // Makes the field for one dimension. The two names belong to different objects: part is the
    // property of CTableProp that is read and written, while name is both the place in the form
    // and the property of the result of getCellSize.
    const length = (name: 'width' | 'height', label: string, part: 'ColumnWidth' | 'RowHeight'): MetricSpinner =>
      this.lengthField(
        name,
        label,
        () => this._originalProps?.[part],
        (value) => this.apply((record) => (record[part] = value)),
        { maxValue: longestLength, readFirst: () => this.api?.getTargetTable()?.getCellSize(true)[name] },
      );
    this.numWidth = length('width', t.textWidth, 'ColumnWidth');
    this.numHeight = length('height', t.textHeight, 'RowHeight');
    // Each item's value is its index in editCommands, which onEditClick uses to find the command.
    // Separators are added beside the items and carry no value, so they do not shift the numbers.
    const menu = new Menu({
      items: [
        ...editCommands.flatMap(([, caption], value) => [
          ...(groupStarts.has(value) ? [{ caption: '--' }] : []),
          { caption: t[caption], value },
        ]),
        { caption: t.splitCellsText, value: editCommands.length },
      ],
    });
    const merge = menu.items.find(({ value }) => value === mergeCommand);
    // Checked at each opening, because the answer depends on the cells selected then. Anything but
    // true disables the item, also when there is no api yet.
    menu.on('show:before', () => merge?.setDisabled(this.api?.CheckBeforeMergeCells() !== true));
    menu.on('item:click', (from: Menu, item: MenuItem, event?: Event) => this.onEditClick(from, item, event));
    this.button('edit', { cls: 'dlg-btn', caption: t.textEdit, menu });
    this.linkAdvanced((api) => void openTableSettings(api));
  }

  private makeTemplateButton(): void {
    const menu = new Menu({ items: [{ template: () => html`<div class="menu-picker"></div>` }] });
    // Pictures are requested at each opening, though requestStyles does nothing when the look is
    // unchanged. The picker is made only once, and makeItems has to come before the search for the
    // element that the item's template writes.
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
        this.change((props) => props.put_TableStyle(String(record.get('templateId')))),
      );
      // Set before the selection below, which reaches the picker through this field. Styles may
      // have arrived before the picker existed, and this is where their current one gets marked in
      // it.
      this.mnuTableTemplatePicker = picker;
      this.selectCurrentTableStyle();
    });
    this.btnTableTemplate = this.button('template', { hint: t.textTemplate, menu });
  }

  /**
   * Sends a record that holds only what fill puts into it, so other settings of the table are not
   * sent along. Without an api nothing happens.
   */
  private apply(fill: (record: CTableProp) => void): void {
    const record = new CTableProp();
    fill(record);
    this.api?.tblApply(record);
  }

  /** Sends a change, and gives the keys back to the document. */
  private change(fill: (record: CTableProp) => void): void {
    this.apply(fill);
    this.complete();
  }

  protected showProps(props: CTableProp): void {
    // The look is stored before showStyle runs at the end, since that method compares it with the
    // look of the stored picture. A table without a look shows all six boxes unchecked.
    const look = props.get_TableLook() ?? null;
    this._originalLook = look;
    for (const [type, [part]] of lookParts.entries()) this.#checkBoxes[type]!.setValue(look?.[part] ?? false, true);
    showColor(this.btnBackColor, props.get_CellsBackground()?.get_Color());
    this.showStyle(props.get_TableStyle() ?? null);
  }

  /** The picture of the style shows the present look at once; those of the others follow when somebody opens the gallery. */
  private showStyle(style: string | null): void {
    this._state.TemplateId = style;
    // Three cases follow. A known style drawn with another look gets only its own picture redrawn;
    // an unknown one starts a request if none has been made since the last reset; otherwise the
    // stored picture serves as it is.
    const record = this.#templates.findWhere({ templateId: style });
    const look = JSON.stringify(this._originalLook);
    if (record && style !== null && record.get('look') !== look)
      record.set({ look, imageUrl: this.api?.kwe_drawTableStyle(style, this._originalLook ?? undefined) });
    else if (!record && this.#drawnLook === '') this.requestStyles();
    this.selectCurrentTableStyle();
  }

  onCheckTemplateChange(type: number, field: CheckBox, _newValue?: string, _oldValue?: string, _eOpts?: unknown): void {
    // The whole look is sent, not just the part that changed, so the other five parts keep their
    // values. The object is changed in place, and a table without a look starts from a new one.
    const look = this._originalLook ?? new CTablePropLook();
    const part = lookParts[type];
    if (part) look[part[0]] = field.getValue() === 'checked';
    this.change((record) => record.put_TableLook(look));
  }

  onColorsBackSelect(_btn: ButtonColored, color: PaletteColor): void {
    this.CellColor = { Value: 1, Color: color };
    this.apply((record) => {
      const background = new CBackground();
      // The numbers run the other way from those of a border: here 1 goes with no colour and 0
      // with a colour, while a border with 1 is the visible one. A transparent fill therefore
      // sends no colour at all.
      background.put_Value(color === 'transparent' ? 1 : 0);
      if (color !== 'transparent') background.put_Color(ThemeColor.getRgbColor(color));
      record.put_CellsBackground(background);
      record.put_CellSelect(true);
    });
  }

  onEditClick(menu: Menu, item: MenuItem, event?: Event): void {
    const value = Number(item.value);
    if (this.api) {
      // An item without a number gives NaN, which finds no command, and the call then only ends
      // with complete.
      const command = editCommands[value]?.[0];
      if (command) this.api[command]();
      else if (value === editCommands.length) {
        // Returns without calling complete, because a dialog has just opened and the keys should
        // not go back to the document while it is in use.
        this.splitCells(menu, item, event);
        return;
      }
    }
    this.complete();
  }

  splitCells(_menu?: Menu, _item?: MenuItem, _event?: Event): void {
    if (this.api) new SplitCellsDialog(this.api).show();
  }

  // Borders

  _UpdateBordersStyle(border: string): void {
    // Starting from a new object keeps sides of an earlier press out of this one. After 't', only
    // Top gets a border record here.
    this.CellBorders = new CBorders();
    for (const [letter, side] of Object.entries(borderSides)) {
      // An empty string skips nothing: all six sides get a record, each with the value 0, and that
      // is how the button for no borders removes them. With 'lrtb' the two inner sides are passed
      // over.
      if (border && !border.includes(letter)) continue;
      this.CellBorders[side] = new kwe_CTextBorder();
      this._UpdateBorderStyle(side, border !== '');
    }
  }

  _UpdateBorderStyle(side: BorderSide, visible: boolean): void {
    // Changes a side that already has a record in CellBorders and leaves the others alone, so the
    // record has to be made first.
    const border = this.CellBorders[side];
    if (!border) return;
    border.put_Value(visible ? 1 : 0);
    // The list holds points and the record takes millimetres: a width of 1.5 points becomes about
    // 0.53 mm.
    border.put_Size(Number(this.cmbBorderWidth.getValue()) * mmPerPoint);
    border.put_Color(ThemeColor.getRgbColor(this.btnBorderColor.color ?? '000000'));
  }

  // The gallery of styles

  /** The pictures show the present look: another one needs new ones. */
  private requestStyles(): void {
    // A null look gives the text 'null', so even a table without a look has a key that differs
    // from the empty string used for "nothing drawn".
    const look = JSON.stringify(this._originalLook);
    if (look === this.#drawnLook) return;
    // Stored before the request, since onAddTableStylesPreview stamps this key on the pictures
    // that come back.
    this.#drawnLook = look;
    this.api?.kwe_generateTableStyles(this._originalLook ?? undefined);
  }

  /** There may be other styles: they are drawn when somebody wants to see them, or has one at the cursor. */
  onInitTableTemplates(): void {
    // No JSON text is empty, so the next requestStyles is sure to ask again, even for the same
    // look.
    this.#drawnLook = '';
  }

  onBeginTableStylesPreview(count: number): void {
    // While the store is empty, beginPreviewStyles holds back selectCurrentTableStyle, so the icon
    // keeps its old picture until the first new ones arrive.
    this.#templates.reset([]);
    Object.assign(this._state, { beginPreviewStyles: true, previewStylesCount: count, currentStyleFound: false });
  }

  onAddTableStylesPreview(styles: readonly TableStylePreview[]): void {
    // The styles may come in several portions. The first one ends the waiting, and each portion
    // tries to show the current style until it has been found.
    this._state.beginPreviewStyles = false;
    for (const { id, name, image } of styles)
      this.#templates.add({ templateId: id, name, imageUrl: image, look: this.#drawnLook });
    // The look may have become another one while they were drawn.
    if (!this._state.currentStyleFound) this.showStyle(this._state.TemplateId);
  }

  onEndTableStylesPreview(): void {
    if (!this._state.currentStyleFound) this.selectCurrentTableStyle();
    const picker = this.mnuTableTemplatePicker;
    if (!picker) return;
    // From here on only the open gallery matters: its scroll bar is brought up to date with the
    // new list, and it moves to the selected style only if somebody can see it.
    picker.scroller?.update({ alwaysVisibleY: true });
    if (picker.isVisible()) picker.scrollToRecord(picker.getSelectedRec());
  }

  selectCurrentTableStyle(): void {
    const { TemplateId, beginPreviewStyles, previewStylesCount } = this._state;
    if (beginPreviewStyles) return;
    const store = this.#templates;
    // The first style stands in for an unknown one only when the store is complete. If 3 styles
    // are expected and 2 have come, a missing style may still follow, so nothing is selected yet.
    const record =
      store.findWhere({ templateId: TemplateId }) ?? (store.length === previewStylesCount ? store.at(0) : undefined);
    if (!record) return;
    // Also set when the first style stands in, so later portions and the end of the preview do not
    // search again.
    this._state.currentStyleFound = true;
    this.mnuTableTemplatePicker?.selectRecord(record, true);
    const icon = this.find('.icon-template-table');
    if (!icon) return;
    // The icon has the same 72 by 52 pixels as the pictures in the gallery, and it is repainted
    // even when the gallery has never been opened.
    Object.assign(icon.style, {
      background: `url(${record.get('imageUrl')}) center / auto 52px no-repeat`,
      width: '72px',
      height: '52px',
    });
  }
}
