/*
 * Builds the ribbon: the setup decides which tabs and panels there are, and the constructor then
 * puts a control into each named slot of those panels. Choices in the list and table menus leave
 * as events such as "list:pick" and "table:pick"; the class itself does not change the document.
 * Other controls are public fields, so that code outside can listen to them and set their state.
 * The border palette is made late, at the first opening of its menu. The controls getter and
 * lockFormatting gather the controls that are to be locked together.
 */
import { setup } from '../../../../common/main/app/setup.ts';
import { RibbonBar } from '../../../../common/main/app/view/RibbonBar.ts';
import {
  borderKinds,
  buttonOptions,
  formattingButtons,
  lineSpacings,
  markerColors,
  type ToolbarButtonName,
  toolbarButtons,
} from '../../../../common/main/app/view/toolbar/homeControls.ts';
import { toolbarPanels } from '../../../../common/main/app/view/toolbar/panels.ts';
import { toolbarTexts as t } from '../../../../common/main/app/view/toolbar/texts.ts';
import { Button } from '../../../../common/main/lib/component/Button.ts';
import type { ButtonColored } from '../../../../common/main/lib/component/ButtonColored.ts';
import { ThemeColorPalette } from '../../../../common/main/lib/component/colors/ThemeColorPalette.ts';
import type { ComboBox } from '../../../../common/main/lib/component/fields/ComboBox.ts';
import type { ComboBoxFonts } from '../../../../common/main/lib/component/fields/ComboBoxFonts.ts';
import { MetricSpinner } from '../../../../common/main/lib/component/fields/MetricSpinner.ts';
import { ComboDataView } from '../../../../common/main/lib/component/lists/ComboDataView.ts';
import type { MixtbarOptions, RibbonTab } from '../../../../common/main/lib/component/Mixtbar.ts';
import { Menu } from '../../../../common/main/lib/component/menus/Menu.ts';
import { MenuItem } from '../../../../common/main/lib/component/menus/MenuItem.ts';
import { html, type Markup } from '../../../../common/main/lib/core/markup.ts';
import { type Lockable, lockControls } from '../../../../common/main/lib/util/lockControls.ts';
import { Metric } from '../../../../common/main/lib/util/Metric.ts';
import { makeTableMenu } from '../../../../common/main/lib/view/settings/tableMenu.ts';
import { formsPanel } from './forms/formsPanel.ts';
import { tableDrawTexts } from './TableDrawBar.ts';
import { listMenu } from './toolbar/listGalleries.ts';
import { columnCounts, orientations, pageMargins, pageSizes } from './toolbar/pageChoices.ts';

/**
 * The panels used when the setup brings none of its own: the common ones, followed by the panel
 * for forms.
 */
const textPanels = (labels: Readonly<Record<string, string>>): Markup => html`${toolbarPanels(labels)}${formsPanel()}`;

/** A style in the gallery, with the look of its text. */
export interface StyleEntry {
  name: string;
  /**
   * Serves both as the sample text in the gallery and as its tooltip.
   */
  caption: string;
  /** Declarations for the preview. */
  css: string;
}

/** The ribbon of the document editor. */
export class Toolbar extends RibbonBar {
  /**
   * One button for each key of toolbarButtons. The constructor makes them in a loop, so a new
   * plain button needs an entry there and a slot of the same name in the panels.
   */
  readonly buttons: Record<ToolbarButtonName, Button>;
  readonly cmbFontName: ComboBoxFonts;
  readonly cmbFontSize: ComboBox;
  readonly btnHighlightColor: ButtonColored;
  readonly btnFontColor: ButtonColored;
  readonly btnShade: ButtonColored;
  readonly btnMarkers: Button;
  readonly btnNumbers: Button;
  readonly btnMultilevels: Button;
  readonly btnLineSpace: Button;
  readonly btnBorders: Button;
  /**
   * Null until the menu of border colours is first opened; "palette:made" tells when it can be
   * used.
   */
  mnuBorderColorPicker: ThemeColorPalette | null = null;
  /** What the first paragraph of the list at the cursor has in front. */
  listLabel = '';
  /**
   * Kept as a field because afterRender needs its submenu, in which the palette is made.
   */
  readonly mnuBorderColor: MenuItem;
  readonly mnuBorderAuto: MenuItem;
  readonly listStyles: ComboDataView;
  /**
   * Indents and paragraph spacing. Their unit and step are set by updateMetricUnit, not by the
   * constructor alone.
   */
  readonly spinners: Record<'indentleft' | 'indentright' | 'spacebefore' | 'spaceafter', MetricSpinner>;
  readonly btnInsertTable: Button;
  readonly btnPageMargins: Button;
  readonly btnPageOrient: Button;
  readonly btnPageSize: Button;
  readonly btnColumns: Button;
  readonly btnPageNumber: Button;

  constructor(options: MixtbarOptions = {}) {
    const all: RibbonTab[] = [
      { action: 'file', caption: t.textTabFile, extcls: 'x-lone', layoutname: 'toolbar-file', dataHintTitle: 'F' },
      { action: 'home', caption: t.textTabHome, dataHintTitle: 'H' },
      { action: 'ins', caption: t.textTabInsert, layoutname: 'toolbar-insert', dataHintTitle: 'I' },
      { action: 'draw', caption: t.textTabDraw, layoutname: 'toolbar-draw', dataHintTitle: 'C' },
      { action: 'design', caption: t.textTabDesign, layoutname: 'toolbar-design', dataHintTitle: 'G' },
      { action: 'layout', caption: t.textTabLayout, layoutname: 'toolbar-layout', dataHintTitle: 'L' },
      { action: 'references', caption: t.textTabReferences, layoutname: 'toolbar-references', dataHintTitle: 'S' },
      { action: 'forms', caption: t.textTabForms, layoutname: 'toolbar-forms', dataHintTitle: 'M' },
      { action: 'review', caption: t.textTabReview, layoutname: 'toolbar-collaboration', dataHintTitle: 'R' },
      { action: 'view', caption: t.textTabView, layoutname: 'toolbar-view', dataHintTitle: 'W' },
    ];
    // A list in the setup decides alone, and can also let the design tab in. Without such a list
    // every tab but design is shown, because ?? takes effect only when there is no list to ask.
    // Further tabs from the setup come last.
    const tabs = [
      ...all.filter(({ action }) => setup.tabs?.includes(action) ?? action !== 'design'),
      ...(setup.moreTabs?.() ?? []),
    ];
    // Worked out before super, which needs the finished tabs and panels. The slots are looked up
    // after it, because "this" cannot be used earlier.
    const panels = (setup.toolbarPanels ?? textPanels)(t);
    super({ ...options, tabs, panels, cls: 'document-toolbar' });
    this.$bar.id = 'toolbar';
    const names = Object.keys(toolbarButtons) as ToolbarButtonName[];
    this.buttons = Object.fromEntries(
      names.map((name) => [name, new Button({ ...buttonOptions(name), parentEl: this.slot(name) })]),
    ) as Record<ToolbarButtonName, Button>;

    this.cmbFontName = this.fontNameField();
    this.cmbFontSize = this.fontSizeField();
    // Offers only the marker colours and transparent: the theme colours, effects and custom
    // colours of the palette are turned off.
    this.btnHighlightColor = this.colorButton('highlight', 'btn-highlight', t.tipHighlight, 'FFFF00', {
      menu: true,
      palette: { colors: ['transparent', '-', ...markerColors], themecolors: 0, effects: 0, dynamiccolors: 0 },
    });
    this.btnFontColor = this.colorButton('fontcolor', 'btn-fontcolor', t.tipFontColor, 'FF0000', {
      menu: true,
      auto: true,
    });
    this.btnShade = this.colorButton('shade', 'btn-paracolor', t.tipShade, 'transparent', {
      menu: true,
      palette: { transparent: true },
    });
    this.btnMarkers = this.listButton('markers', 'btn-setmarkers', t.tipMarkers, 0);
    this.btnNumbers = this.listButton('numbering', 'btn-numbering', t.tipNumbers, 1);
    this.btnMultilevels = this.listButton('multilevels', 'btn-multilevels', t.tipMultilevels, 2);
    // Multiples of a half get one decimal and others two, so 2 reads "2.0", 1.5 reads "1.5" and
    // 1.15 reads "1.15". The last item has the value 'options' instead of a number, which tells it
    // apart from a spacing.
    this.btnLineSpace = this.menuButton('linespace', 'btn-linespace', t.tipLineSpace, {
      menu: new Menu({
        items: [
          ...lineSpacings.map((value) => ({
            caption: value.toFixed(value % 0.5 ? 2 : 1),
            value,
            checkable: true,
            toggleGroup: 'linespace',
          })),
          { caption: '--' },
          { caption: t.textParagraphSettings, value: 'options' },
        ],
      }),
    });
    // Made before the menu that holds it, and kept as a field so that the automatic colour can be
    // reached from outside.
    this.mnuBorderAuto = new MenuItem({ caption: t.textAutoColor, value: 'auto', cls: 'border-auto' });
    // The palette's place is the third item of this submenu. makeBorderPalette passes its index,
    // 2, so an item put before it would make that number wrong.
    this.mnuBorderColor = new MenuItem({
      caption: t.textBorderColor,
      iconCls: 'mnu-icon-item mnu-border-color',
      menu: new Menu({
        items: [this.mnuBorderAuto, { caption: '--' }, { template: () => html`<div class="border-palette"></div>` }],
      }),
    });
    // The items for the kinds of border carry their kind as value. The colour item comes after a
    // separator and opens its own submenu.
    this.btnBorders = this.menuButton('borders', 'btn-border-no', t.tipBorders, {
      split: true,
      menu: new Menu({
        items: [
          ...borderKinds.map(([value, iconCls, caption]) => ({ value, iconCls, caption: t[caption] })),
          { caption: '--' },
          this.mnuBorderColor,
        ],
      }),
    });
    this.listStyles = new ComboDataView({
      el: this.slot('styles'),
      cls: 'combo-styles',
      itemWidth: 88,
      itemHeight: 40,
      menuMaxHeight: 420,
      hint: t.tipStyles,
      ariaLabel: t.tipStyles,
      dataHint: '1',
      dataHintDirection: 'top',
      // The css of a StyleEntry goes into the style attribute of the inner span, so each name is
      // shown in the look of its own style.
      itemTemplate: (attributes): Markup =>
        html`<span class="style-sample" title="${attributes['caption']}"><span style="${attributes['css']}">${attributes['caption']}</span></span>`,
    });
    this.btnInsertTable = this.tableButton();
    // Makes a large button whose menu lets one item be checked at a time, since all items share
    // the toggle group named after the button. The items have no value; they can be told apart
    // only by caption or by their place, which is that of the list passed in.
    const choice = (name: string, icon: string, caption: string, hint: string, captions: readonly string[]): Button =>
      this.menuButton(name, icon, hint, {
        cls: 'btn-toolbar x-huge icon-top',
        caption,
        menu: new Menu({ items: captions.map((one) => ({ caption: one, checkable: true, toggleGroup: name })) }),
      });
    // The captions of the margins are functions and are called here, while those of the page sizes
    // are plain strings.
    const margins = pageMargins.map(({ caption }) => caption());
    const sizes = pageSizes.map(({ caption }) => caption);
    this.btnPageMargins = choice('pagemargins', 'btn-pagemargins', t.capMargins, t.tipMargins, margins);
    this.btnPageOrient = choice('pageorient', 'btn-pageorient', t.capOrientation, t.tipOrientation, orientations());
    this.btnPageSize = choice('pagesize', 'btn-pagesize', t.capSize, t.tipSize, sizes);
    this.btnColumns = choice('columns', 'btn-columns-two', t.capColumns, t.tipColumns, columnCounts());
    // The entry '--' becomes a separator like any other caption. It counts as an item, so the six
    // positions have the indexes 0 to 5 and the item for the cursor has 7.
    this.btnPageNumber = this.menuButton('pagenumber', 'btn-pagenum', t.tipPageNumber, {
      cls: 'btn-toolbar x-huge icon-top',
      caption: t.capPageNumber,
      menu: new Menu({
        items: [
          ...[t.textTopLeft, t.textTopCenter, t.textTopRight, t.textBottomLeft, t.textBottomCenter, t.textBottomRight],
          '--',
          t.textAtCursor,
        ].map((caption) => ({ caption })),
      }),
    });
    // Indents may go below zero, from -55 to 55, while the space before and after a paragraph
    // starts at 0. The centimetres are only a start, as afterRender puts the current unit in their
    // place.
    const spinner = (name: string, minValue: number): MetricSpinner =>
      new MetricSpinner({ el: this.slot(name), defaultUnit: 'cm', minValue, maxValue: 55, width: 84, ...this.field });
    this.spinners = {
      indentleft: spinner('indentleft', -55),
      indentright: spinner('indentright', -55),
      spacebefore: spinner('spacebefore', 0),
      spaceafter: spinner('spaceafter', 0),
    };
  }

  /** Its main part makes the usual list, and its arrow opens the others: "list:pick" (type, subtype), "list:settings" (type). */
  private listButton(name: string, icon: string, hint: string, type: number): Button {
    // The type is bound into both callbacks, so one handler can serve all three buttons: picking
    // subtype 3 from the numbering menu fires "list:pick" with 1 and 3.
    const menu = listMenu(type, {
      none: t.textNone,
      settings: t.textListSettings,
      // A function rather than a value, so the menu gets the label as it is when it asks and not
      // as it was when the button was made.
      getLabel: () => this.listLabel,
      onPick: (subtype) => this.fireEvent('list:pick', [type, subtype]),
      onSettings: () => this.fireEvent('list:settings', [type]),
    });
    // Bullets (0) and numbering (1) get a main part that can be pressed and stay down. Multilevel
    // lists (2) have no such part, so the whole button opens the menu.
    const hasUsual = type < 2;
    return this.menuButton(name, icon, hint, { menu, ...(hasUsual && { split: true, enableToggle: true }) });
  }

  /**
   * Its grid chooses the size: "table:pick" (columns, rows). Below it are the pen and the eraser: "table:tool" (name), and what
   * makes a table of text: "table:text".
   */
  private tableButton(): Button {
    // Only the pages of a text can be drawn on.
    const tools =
      setup.savedFormat === 'docx'
        ? [
            { caption: '--' },
            { caption: tableDrawTexts.textDrawTable, value: 'pen', iconCls: 'btn-edit' },
            { caption: tableDrawTexts.textEraser, value: 'eraser', iconCls: 'btn-eraser' },
            { caption: t.textTextToTable, value: 'text', iconCls: 'btn-text' },
          ]
        : [];
    // The extra items go to makeTableMenu together with the grid. For a format other than docx the
    // list is empty, and "table:tool" and "table:text" cannot come from it.
    const menu = makeTableMenu((columns, rows) => this.fireEvent('table:pick', [columns, rows]), tools);
    // The item's value decides the event: 'text' has one of its own, while 'pen' and 'eraser' are
    // passed on as the name of the tool. A separator has no value and fires nothing.
    menu.on('item:click', (_menu: Menu, { value }: MenuItem) => {
      if (value === 'text') this.fireEvent('table:text');
      else if (value) this.fireEvent('table:tool', [value]);
    });
    return this.menuButton('table', 'btn-inserttable', t.tipInsertTable, {
      cls: 'btn-toolbar x-huge icon-top',
      caption: t.capTable,
      menu,
    });
  }

  /**
   * Works on fields that the constructor sets: it prepares the submenu of border colours for its
   * first opening and gives the spinners the unit now in use.
   */
  override afterRender(): void {
    super.afterRender();
    const borderMenu = this.mnuBorderColor.menu as Menu;
    borderMenu.on('show:before', () => this.makeBorderPalette(borderMenu));
    this.updateMetricUnit();
  }

  private makeBorderPalette(menu: Menu): void {
    // The menu fires this before each opening, but the palette is made once, so its colours and
    // listeners stay.
    if (this.mnuBorderColorPicker) return;
    // The items have to be made first, because .border-palette comes from the template of the
    // third item.
    menu.makeItems();
    const el = menu.menuRoot.querySelector<HTMLElement>('.border-palette');
    this.mnuBorderColorPicker = new ThemeColorPalette({ el, outerMenu: { menu, index: 2 } });
    // Sent because the palette does not exist when the ribbon is built: a listener can only fill
    // or connect it from this moment on.
    this.fireEvent('palette:made', this.mnuBorderColorPicker);
  }

  /**
   * Gives pairs of name and button, first those made from toolbarButtons and then those in added.
   * Buttons with a field of their own, such as btnBorders, are not among them.
   */
  protected override get plainButtons(): Iterable<readonly [string, Button]> {
    return [...Object.entries(this.buttons), ...this.added];
  }

  /** All controls that change the document. */
  override get controls(): Lockable[] {
    // A control that gets its own field must be named here as well, or code that goes through this
    // list will miss it. Those in buttons, spinners and added are taken in without being named.
    const { cmbFontName, cmbFontSize, btnHighlightColor, btnFontColor, btnShade, btnMarkers, btnNumbers } = this;
    const { btnMultilevels, btnLineSpace, btnBorders, btnInsertTable, listStyles } = this;
    const { btnPageMargins, btnPageOrient, btnPageSize, btnColumns, btnPageNumber } = this;
    return [
      ...this.added.values(),
      ...Object.values(this.buttons),
      ...Object.values(this.spinners),
      ...[cmbFontName, cmbFontSize, btnHighlightColor, btnFontColor, btnShade, btnMarkers, btnNumbers],
      ...[btnMultilevels, btnLineSpace, btnBorders, btnInsertTable, listStyles],
      ...[btnPageMargins, btnPageOrient, btnPageSize, btnColumns, btnPageNumber],
    ];
  }

  fillStyles(styles: readonly StyleEntry[]): void {
    // Each entry is copied, so the store does not hold the caller's own objects. The row in the
    // ribbon is filled only afterwards, because it starts from the first record of the store.
    this.listStyles.menuPicker.store.reset(styles.map((style) => ({ ...style })));
    this.listStyles.fillComboView(this.listStyles.menuPicker.store.at(0), false, true);
  }

  /**
   * Sets the unit of the four spinners and a step that suits it: 1 in points, and 0.1 in other
   * units, where a whole step would be coarse. It can be called again when the unit changes.
   */
  updateMetricUnit(): void {
    const unit = Metric.getCurrentMetricName();
    for (const spinner of Object.values(this.spinners)) {
      spinner.setDefaultUnit(unit);
      spinner.setStep(Metric.getCurrentMetric() === Metric.c_MetricUnits.pt ? 1 : 0.1);
    }
  }

  /** Without letters, nothing can be formatted. A marker is taken first, and the text then. */
  lockFormatting(isLocked: boolean, isPainterLocked: boolean): void {
    // Highlighting is locked here only for pdf. In other formats it stays usable without text, as
    // a marker can be picked up first. Shading, multilevel lists and styles are not part of this
    // lock.
    const { cmbFontName, cmbFontSize, btnFontColor, btnHighlightColor, btnMarkers, btnNumbers, btnLineSpace } = this;
    const array = [
      ...formattingButtons.map((name) => this.buttons[name]),
      ...[cmbFontName, cmbFontSize, btnFontColor, btnMarkers, btnNumbers, btnLineSpace],
      ...(setup.savedFormat === 'pdf' ? [btnHighlightColor] : []),
    ];
    lockControls('noText', isLocked, { array });
    // The button that copies a style has its own flag, so it can differ from the rest:
    // lockFormatting(true, false) locks the formatting and leaves this button free of the same
    // cause.
    lockControls('noText', isPainterLocked, { array: [this.buttons.copystyle] });
  }
}
