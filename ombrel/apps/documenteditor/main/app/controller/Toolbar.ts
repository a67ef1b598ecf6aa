/*
 * Sends the ribbon's clicks and field values to the engine, and paints the ribbon from the
 * engine's callbacks. onLaunch builds the view and binds the handlers; setApi then supplies the
 * engine and registers the callbacks; onDocumentReady fills fonts, colours and styles and shows
 * the first formatting. Commands mostly pass through run, which skips them without an engine and
 * then completes the action. The way back is onApiTextPr and onApiParagraph, which press buttons
 * to match the cursor. The last paragraph record and baseline are kept in _state, and both
 * directions use them.
 */
import { c_oKweFormatPainterState } from '#pravik/common/base/codes/formatPainter.ts';
import {
  align_Center,
  align_Justify,
  align_Left,
  align_Right,
  linerule_Auto,
  vertalign_Baseline,
  vertalign_SubScript,
  vertalign_SuperScript,
} from '#pravik/common/base/codes/textFormatting.ts';
import { RgbaHexToRGBA } from '#pravik/common/base/hexColor.ts';
import { mmPerPoint } from '#pravik/common/base/units.ts';
import { kwe_CColor } from '#pravik/common/format/interface/kwe_CColor.ts';
import { CBorders, kwe_CParagraphProperty, kwe_CTextBorder } from '#pravik/word/interface/paragraphRecords.ts';
import type { kwe_CTextPr } from '#pravik/word/interface/textRecords.ts';
import { lineSpacings, type ToolbarButtonName } from '../../../../common/main/app/view/toolbar/homeControls.ts';
import type { BaseView } from '../../../../common/main/lib/component/BaseView.ts';
import type { Button } from '../../../../common/main/lib/component/Button.ts';
import type { ButtonColored } from '../../../../common/main/lib/component/ButtonColored.ts';
import type { ThemeColorPalette } from '../../../../common/main/lib/component/colors/ThemeColorPalette.ts';
import type { ComboBox } from '../../../../common/main/lib/component/fields/ComboBox.ts';
import type { ComboDataView } from '../../../../common/main/lib/component/lists/ComboDataView.ts';
import type { Menu } from '../../../../common/main/lib/component/menus/Menu.ts';
import type { MenuItem } from '../../../../common/main/lib/component/menus/MenuItem.ts';
import { warning } from '../../../../common/main/lib/component/messageBoxes.ts';
import { ModalWindow } from '../../../../common/main/lib/component/modalMask.ts';
import type { ItemRecord } from '../../../../common/main/lib/component/stores.ts';
import { Controller } from '../../../../common/main/lib/core/Controller.ts';
import { NotificationCenter } from '../../../../common/main/lib/core/NotificationCenter.ts';
import { Analytics } from '../../../../common/main/lib/util/Analytics.ts';
import { texts } from '../../../../common/main/lib/util/Locale.ts';
import { strings } from '../../../../common/main/lib/util/strings.ts';
import { type PaletteColor, type PaletteThemeColor, ThemeColor } from '../../../../common/main/lib/util/ThemeColor.ts';
import type { TextEditorApi } from '../engine.ts';
import { Toolbar as ToolbarView } from '../view/Toolbar.ts';
import { sortStyles, styleCaption } from '../view/toolbar/styleNames.ts';

/**
 * Adds the controller to the shared map of names, which is what lets getController('Toolbar') give
 * the type that the other controllers read toolbar from.
 */
declare module '../../../../common/main/lib/core/Application.ts' {
  interface ApplicationControllers {
    Toolbar: Toolbar;
  }
}

const messages = texts('DE.Controllers.Toolbar', {
  confirmAddFontName:
    'The font is not on this device. The text will be shown with a similar one, and with this one where it is installed. Do you want to go on?',
});

const alignments = {
  alignleft: align_Left,
  aligncenter: align_Center,
  alignright: align_Right,
  alignjust: align_Justify,
} as const;
/**
 * Button names against the engine's property names. The same word reads the value from the text
 * record and, after put_TextPr, names the method that sets it: italic uses Italic and
 * put_TextPrItalic.
 */
const textSwitches = { bold: 'Bold', italic: 'Italic', underline: 'Underline', strikeout: 'Strikeout' } as const;

/** The width of a border, half a point, in millimetres. */
const borderSize = 25.4 / 144;
/** How far a border stands from the text, in millimetres. */
const borderSpace = mmPerPoint;
const largestFont = 1638;
/**
 * The letters occur in the values of the borders menu; the words are the fields of CBorders that
 * applyBorders fills.
 */
const borderSides = { l: 'Left', r: 'Right', t: 'Top', b: 'Bottom', m: 'Between' } as const;

/** The room for the name of a style in its sample, in pixels. */
const sampleWidth = 80;
/** Whether nobody could read text of this colour on the white of a gallery. */
const isPale = ({ r, g, b }: kwe_CColor): boolean => 0.3 * r + 0.59 * g + 0.11 * b > 200;
/**
 * Gives the digits without a leading #, which is put before them where CSS needs it.
 */
const digitsOf = ({ r, g, b }: kwe_CColor): string => ThemeColor.getHexColor(r, g, b).toUpperCase();

/** Turns what is pressed on the ribbon into commands of the engine, and shows there what holds at the cursor. */
export class Toolbar extends Controller {
  /**
   * Styles, TextCase and TextTools read this in their own onLaunch, so it has to be set before
   * theirs run.
   */
  toolbar!: ToolbarView;
  api: TextEditorApi | null = null;
  /** What the controls show. */
  _state: { valign: number | undefined; clrhighlight: string | undefined; paragraph: kwe_CParagraphProperty | null } = {
    valign: undefined,
    clrhighlight: undefined,
    paragraph: null,
  };
  /** Picked-up formatting stays until the next command. */
  modeAlwaysSetStyle = false;

  override onLaunch(): void {
    this.toolbar = new ToolbarView({ alias: 'Toolbar' });
    this.addListeners({
      Toolbar: {
        'list:pick': (type: number, subtype: number) =>
          this.run(undefined, () => this.api?.put_ListType(type, subtype)),
        'table:pick': (columns: number, rows: number) => this.run('Table', () => this.api?.put_Table(columns, rows)),
        'palette:made': (picker: ThemeColorPalette) => this.onBorderPaletteMade(picker),
      },
    });
    this.bindButtons();
    this.bindFields();
    this.bindColors();
    this.bindParagraphMenus();
    this.onSetupCopyStyleButton();
    this.bindShortcuts();
  }

  /** What the engine leaves to the interface. */
  private bindShortcuts(): void {
    const shortcuts = this.getApplication().getController('Common.Controllers.Shortcuts');
    const { marks } = this.toolbar.buttons;
    // Wraps a command so that it looks up the engine at the time of the key press and does nothing
    // in view mode. Copying formatting changes no text and goes without the wrapper.
    const edit = (command: (api: TextEditorApi) => void) => () => {
      if (this.api && !this.api.isViewMode) command(this.api);
    };
    shortcuts?.onAction('CopyFormat', () => this.api?.brush.copy(), true);
    shortcuts?.onAction(
      'PasteFormat',
      edit((api) => api.brush.paste()),
      true,
    );
    shortcuts?.onAction('ShowParagraphMarks', () => {
      // The button is not turned here; it follows when the engine reports kwe_onShowParaMarks.
      this.api?.put_ShowParaMarks(!marks.pressed);
    });
  }

  setApi(api: TextEditorApi): this {
    this.api = api;
    api.kwe_registerCallback('kwe_onTextPr', (textPr: kwe_CTextPr) => this.onApiTextPr(textPr));
    api.kwe_registerCallback('kwe_onParaPr', (record: kwe_CParagraphProperty) => this.onApiParagraph(record));
    api.kwe_registerCallback('kwe_onShowParaMarks', (isShown: boolean) =>
      this.toolbar.buttons.marks.toggle(isShown, true),
    );
    api.kwe_registerCallback('kwe_onSelectedElements', () => this.offerFormatting(api));
    api.kwe_registerCallback('kwe_onSendThemeColors', () => this.showTheme());
    // The gallery is filled anew, so the style at the cursor must be shown again afterwards.
    api.kwe_registerCallback('kwe_onStylesChanged', () => {
      this.showStyles();
      this.showStyle(api.get_TextProps()?.get_ParaPr().get_StyleName());
    });
    // Both kOn and kMultiple show the button pressed, since only kOff counts as off.
    api.kwe_registerCallback('kwe_onPaintFormatChanged', (state: number) =>
      this.toolbar.buttons.copystyle.toggle(state !== c_oKweFormatPainterState.kOff, true),
    );
    api.kwe_registerCallback('kwe_onCanCopyCut', (canCopy: boolean, canCut: boolean) => {
      this.toolbar.buttons.copy.setDisabled(!canCopy);
      this.toolbar.buttons.cut.setDisabled(!canCut);
    });
    api.kwe_registerCallback('kwe_onMarkerFormatChanged', (isOn: boolean) =>
      this.toolbar.btnHighlightColor.toggle(isOn, true),
    );
    return this;
  }

  private offerFormatting(api: TextEditorApi): void {
    this.toolbar.lockFormatting(!api.kwe_canFormatText(), !api.kwe_canPickFormatting());
  }

  /** The document is open: its styles, fonts and colours can be chosen. */
  onDocumentReady(): void {
    const { api } = this;
    if (!api) return;
    // Fonts and styles go in before the formatting at the cursor is shown, because showStyle looks
    // the style up in the filled list.
    NotificationCenter.trigger(
      'fonts:load',
      api.kwe_getFontNames().map((name) => ({ attributes: { name } })),
    );
    this.showTheme();
    this.offerFormatting(api);
    const formatting = api.get_TextProps();
    if (!formatting) return;
    this.onApiTextPr(formatting.get_TextPr());
    this.onApiParagraph(formatting.get_ParaPr());
  }

  /** Palettes and styles have the colours and fonts of the theme. */
  private showTheme(): void {
    const { api, toolbar } = this;
    if (!api) return;
    // A colour's place in the engine's list becomes its effectId, so the third colour gets 2; the
    // order must not be changed before this point.
    const colors: PaletteThemeColor[] = api
      .kwe_getThemeColors()
      .map((color, effectId) => ({ color: digitsOf(color), effectId }));
    for (const button of [toolbar.btnFontColor, toolbar.btnShade]) button.updateColors(colors);
    // Kept for the border palette, which may be made later and takes its colours from here in
    // onBorderPaletteMade.
    this.themeColors = colors;
    this.showStyles();
  }

  private showStyles(): void {
    const { api, toolbar } = this;
    if (!api) return;
    // The record keeps the engine's own name beside the caption that is shown; a click sends the
    // name, so the caption may differ from it.
    toolbar.fillStyles(
      sortStyles(api.kwe_getParagraphStyles()).map(({ name, textPr }) => ({
        name,
        caption: styleCaption(name),
        css: this.styleCss(textPr, styleCaption(name)),
      })),
    );
  }
  private themeColors: readonly PaletteThemeColor[] = [];

  /**
   * Builds the inline style of a gallery sample. The size is the smallest of the style's size, 14
   * and the estimated fit, but at least 9. A bold caption of 9 letters at size 16 fits at 80 / (9
   * × 0.7), about 12.7, and gets that many pixels; a plain one of 20 letters would fit at 6.7 and
   * gets 9.
   */
  private styleCss(textPr: kwe_CTextPr, caption: string): string {
    const { Bold, Italic, Underline, Color, FontSize = 11, FontFamily } = textPr;
    // Headings differ in the end of their names: all of it must be seen.
    const fitting = sampleWidth / (caption.length * (Bold ? 0.7 : 0.6));
    // Only letters, digits, spaces and hyphens stay, so a quote or semicolon in a font name cannot
    // end the quoted CSS value early.
    const family = FontFamily?.Name.replace(/[^\p{L}\p{N} -]/gu, '');
    const rules = {
      'font-family': family && `'${family}', var(--font-family)`,
      'font-size': `${Math.max(9, Math.min(FontSize, 14, fitting))}px`,
      'font-weight': Bold && 'bold',
      'font-style': Italic && 'italic',
      'text-decoration': Underline && 'underline',
      color: Color && !Color.auto && !isPale(Color) && `#${digitsOf(Color)}`,
    };
    // Rules without a value are left out, so the gallery's own look applies there.
    return Object.entries(rules)
      .flatMap(([name, value]) => (value ? [`${name}:${value}`] : []))
      .join(';');
  }

  /** Runs a command; then the action is over. */
  private run(label: string | undefined, command: () => void, control?: BaseView): void {
    if (this.api) command();
    this.toolbar.complete(control);
    if (label) Analytics.trackEvent('ToolBar', label);
  }

  private bindButtons(): void {
    const { buttons } = this.toolbar;
    // The engine may be asserted here, since run calls the command only when there is one.
    const on = (name: ToolbarButtonName, label: string, command: (api: TextEditorApi, button: Button) => void): void =>
      buttons[name].on('click', (button: Button) => this.run(label, () => command(this.api!, button)));
    // The cast to 'Bold' gives the compiler one method signature for the four switches; at run
    // time the name is that of the button in hand.
    for (const [name, property] of Object.entries(textSwitches) as [keyof typeof textSwitches, 'Bold'][])
      on(name, property, (api, { pressed }) => api[`put_TextPr${property}`](pressed));
    for (const [name, alignment] of Object.entries(alignments) as [keyof typeof alignments, number][])
      on(name, 'Align', (api, { pressed }) => {
        // Releasing an alignment button returns the paragraph to its start side: align_Right where
        // the last record is right to left, align_Left otherwise, also before any record has come.
        const start = this._state.paragraph?.get_RtlDirection() ? align_Right : align_Left;
        api.put_PrAlign(pressed ? alignment : start);
      });
    buttons.superscript.on('click', (button: Button) => this.onSuperscript(button));
    buttons.subscript.on('click', (button: Button) => this.onSubscript(button));
    on('clearstyle', 'Style Clear', (api) => api.ClearFormatting());
    on('incfont', 'Font Size', (api) => api.FontSizeIn());
    on('decfont', 'Font Size', (api) => api.FontSizeOut());
    on('incoffset', 'Indent', (api) => api.IncreaseIndent());
    on('decoffset', 'Indent', (api) => api.DecreaseIndent());
    on('pagebreak', 'Page Break', (api) => api.put_AddPageBreak());
    on('columnbreak', 'Column Break', (api) => api.put_AddColumnBreak());
    on('marks', 'Nonprinting', (api, { pressed }) => api.put_ShowParaMarks(pressed));
    on('zoomin', 'Zoom', (api) => api.zoomIn());
    on('zoomout', 'Zoom', (api) => api.zoomOut());
    on('fitwidth', 'Zoom', (api) => api.zoomFitToWidth());
    on('fitpage', 'Zoom', (api) => api.zoomFitToPage());
    // These pass by run: the view fires an event for listeners instead, so no command is counted
    // or completed here.
    for (const name of ['cut', 'copy', 'paste'] as const)
      buttons[name].on('click', () => this.toolbar.fireEvent('clipboard', [name]));
    for (const name of ['find', 'replace', 'navigation'] as const)
      buttons[name].on('click', () => this.toolbar.fireEvent(`panel:${name}`));
  }

  // Superscript and subscript: one takes the place of the other

  onSuperscript(button: Button): void {
    this.putBaseline(button, this.toolbar.buttons.subscript, vertalign_SuperScript, 'Superscript');
  }
  onSubscript(button: Button): void {
    this.putBaseline(button, this.toolbar.buttons.superscript, vertalign_SubScript, 'Subscript');
  }
  private putBaseline(button: Button, other: Button, place: number, label: string): void {
    if (button.pressed) other.toggle(false, true);
    // Forgetting the last baseline makes the next onApiTextPr paint both buttons again, even if
    // the engine reports the same number as before.
    this._state.valign = undefined;
    this.run(label, () => this.api?.put_TextPrBaseline(button.pressed ? place : vertalign_Baseline));
  }

  // Fonts

  private bindFields(): void {
    const { cmbFontName, cmbFontSize, listStyles } = this.toolbar;
    cmbFontName.on('selected', (combo: ComboBox, record: { name: string; isNewFont?: boolean }) =>
      this.onFontNameSelect(combo, record),
    );
    const size = (combo: ComboBox, { value }: { value: unknown }): void => this.onFontSize(combo, value);
    cmbFontSize.on({ selected: size, 'changed:after': size });
    listStyles.on('click', (_combo: ComboDataView, record: ItemRecord) =>
      this.run('Style', () => this.api?.put_Style(String(record.get('name')))),
    );
  }

  onFontNameSelect(combo: ComboBox, { name, isNewFont }: { name: string; isNewFont?: boolean }): void {
    const { api } = this;
    const apply = (): void => {
      api?.put_TextPrFontName(name);
      Analytics.trackEvent('ToolBar', 'Font Name');
    };
    // Asks the engine again, so a refused or blank choice gives way to the font in use at the
    // cursor.
    const showCurrent = (): void => combo.setValue(api?.get_TextProps()?.get_TextPr().get_FontFamily()?.get_Name());
    if (!name.trim()) showCurrent();
    else if (api && !isNewFont) apply();
    else if (api && !ModalWindow.isVisible()) {
      // Asked only while no other modal window is open, so two questions cannot stand at once.
      warning({
        width: 500,
        msg: messages.confirmAddFontName,
        buttons: ['yes', 'no'],
        primary: 'yes',
        // The question stays open after this method has returned, so the action is completed again
        // once it is answered.
        callback: (result) => {
          if (result === 'yes') apply();
          else showCurrent();
          this.toolbar.complete();
        },
      });
    }
    this.toolbar.complete();
  }

  private onFontSize(combo: ComboBox, value: unknown): void {
    // Rounds to half points: 11.3 becomes 22.6, then 23, then 11.5. The limits are checked after
    // rounding, so 0.8 passes as 1 while 0.7 becomes 0.5 and is refused. NaN fails both
    // comparisons and is refused as well.
    const points = Math.round(strings.parseFloat(String(value)) * 2) / 2;
    if (points >= 1 && points <= largestFont) this.run('Font Size', () => this.api?.put_TextPrFontSize(points));
    else {
      // The field shows the size in force again, or nothing when the engine gives no size.
      combo.setRawValue(String(this.api?.get_TextProps()?.get_TextPr().get_FontSize() ?? ''));
      this.toolbar.complete();
    }
  }

  // Colours

  private bindColors(): void {
    const { btnFontColor, btnHighlightColor, btnShade } = this.toolbar;
    // The button is asked first whether it stands on automatic, and that wins over the colour
    // passed in.
    const fontColor = (color: PaletteColor): void =>
      this.run('Text Color', () =>
        this.api?.put_TextPrColor(this.toEngineColor(btnFontColor.isAutoColor() ? 'auto' : color)),
      );
    btnFontColor.on({
      'color:select': (_button: ButtonColored, color: PaletteColor) => fontColor(color),
      'auto:select': () => fontColor('auto'),
      click: () => fontColor(btnFontColor.color ?? 'auto'),
    });
    btnHighlightColor.on({
      'color:select': (_button: ButtonColored, color: string) => this._setMarkerColor(color, 'menu'),
      // A click takes the marker up with the button's present colour, or puts it away if it is
      // already on.
      click: () => {
        if (!btnHighlightColor.pressed) this._setMarkerColor(String(btnHighlightColor.color ?? ''));
        else this.run(undefined, () => this.api?.SetMarkerFormat(false));
      },
    });
    const shade = (color: PaletteColor): void =>
      this.run('Paragraph Color', () =>
        this.api?.put_ParagraphShade(color === 'transparent' ? null : this.toEngineColor(color)),
      );
    btnShade.on({
      'color:select': (_button: ButtonColored, color: PaletteColor) => shade(color),
      click: () => shade(btnShade.color ?? 'transparent'),
    });
  }

  private toEngineColor(color: PaletteColor): kwe_CColor {
    if (color !== 'auto') return ThemeColor.getRgbColor(color);
    const automatic = new kwe_CColor();
    automatic.put_auto(true);
    return automatic;
  }

  /** "transparent" wipes the marks out; "menu" says that the colour was chosen there, not pressed again. */
  _setMarkerColor(strcolor: string, h?: 'menu'): void {
    const color = strcolor || 'transparent';
    const { btnHighlightColor: button } = this.toolbar;
    // Only a choice from the menu changes the button's colour; a press reuses the colour that is
    // already there.
    if (h === 'menu') {
      this._state.clrhighlight = undefined;
      button.setColor(color);
      button.toggle(true, true);
    }
    // The zeros only give the parser digits to read; for transparent the resulting numbers are not
    // sent.
    const { R, G, B } = RgbaHexToRGBA(color === 'transparent' ? '000000' : color);
    this.run(
      'Highlight Color',
      () =>
        color === 'transparent'
          ? this.api?.SetMarkerFormat(true, false)
          : this.api?.SetMarkerFormat(true, true, R, G, B),
      button,
    );
  }

  // Paragraphs: lists, line spacing and borders

  private bindParagraphMenus(): void {
    const { btnMarkers, btnNumbers, btnLineSpace, btnBorders, mnuBorderAuto } = this.toolbar;
    // The position in this pair is the list type, 0 for markers and 1 for numbers. A pressed
    // button asks for subtype 0, a released one sends -1.
    for (const [type, button] of [btnMarkers, btnNumbers].entries())
      button.on('click', () => this.run('List', () => this.api?.put_ListType(type, button.pressed ? 0 : -1)));
    (btnLineSpace.menu as Menu).on('item:click', (_menu: Menu, { value }: MenuItem) => {
      if (value === 'options') this.toolbar.fireEvent('paragraph:settings');
      else this.run('Line Spacing', () => this.api?.put_PrLineSpacing(linerule_Auto, Number(value)));
    });
    // The options hold the border colour between uses; applyBorders reads it there, and the two
    // colour handlers replace it.
    btnBorders.options['borderscolor'] = this.toEngineColor('auto');
    // Remembers the last choice from the menu, so that a click on the button itself repeats it.
    let borders = '';
    const apply = (): void => this.run('Borders', () => this.applyBorders(borders));
    btnBorders.on('click', apply);
    (btnBorders.menu as Menu).on('item:click', (_menu: Menu, { value, iconCls }: MenuItem) => {
      borders = String(value);
      btnBorders.setIconCls(`toolbar__icon ${iconCls}`);
      apply();
    });
    mnuBorderAuto.on('click', () => this.onAutoBorderColor());
  }

  /** The letters name the sides; without any, all borders go. */
  private applyBorders(letters: string): void {
    const record = new kwe_CParagraphProperty();
    const borders = new CBorders();
    // With the letters tb only Top and Bottom get a border, of value 1. Without letters each of
    // the five sides gets one of value 0.
    for (const [letter, side] of Object.entries(borderSides)) {
      if (letters && !letters.includes(letter)) continue;
      const border = new kwe_CTextBorder();
      border.put_Value(letters ? 1 : 0);
      border.put_Size(borderSize);
      border.put_Space(borderSpace);
      border.put_Color(this.toolbar.btnBorders.options['borderscolor'] as kwe_CColor);
      borders[side] = border;
    }
    record.put_Brd(borders);
    this.api?.paraApply(record);
  }

  private onBorderPaletteMade(picker: ThemeColorPalette): void {
    picker.updateColors(this.themeColors);
    picker.on('select', ([, color]: [ThemeColorPalette, PaletteColor]) => this.onBordersColor(picker, color));
  }

  onBordersColor(_picker: ThemeColorPalette, color: PaletteColor): void {
    this.showBorderColor(typeof color === 'string' ? color : color.color, false);
    this.toolbar.btnBorders.options['borderscolor'] = ThemeColor.getRgbColor(color);
    // The empty command still completes the action; the new colour reaches the text only with the
    // next use of the borders button or its menu.
    this.run('Border Color', () => {});
  }

  onAutoBorderColor(): void {
    this.showBorderColor('000', true);
    this.toolbar.btnBorders.options['borderscolor'] = this.toEngineColor('auto');
    this.toolbar.mnuBorderColorPicker?.clearSelection();
    this.run('Border Color', () => {});
  }

  private showBorderColor(digits: string, isAuto: boolean): void {
    const { mnuBorderColor, mnuBorderAuto } = this.toolbar;
    const icon = mnuBorderColor.el.querySelector<HTMLElement>('.menu-item-icon');
    if (icon) icon.style.borderColor = `#${digits}`;
    mnuBorderAuto.link?.classList.toggle('selected', isAuto);
  }

  // The format painter

  onSetupCopyStyleButton(): void {
    const { copystyle: button } = this.toolbar.buttons;
    this.modeAlwaysSetStyle = false;
    // Ends lasting formatting once an edit is reported complete. The mode flag is cleared before
    // the engine is called, so a further event during that call would stop at the first check.
    NotificationCenter.on('edit:complete', () => {
      if (!this.modeAlwaysSetStyle || !this.api) return;
      this.modeAlwaysSetStyle = false;
      this.api.SetPaintFormat(c_oKweFormatPainterState.kOff);
      button.toggle(false, true);
    });
    // What is on the pointer, formatting or a marker, is put away with the key that ends things.
    document.addEventListener(
      'keydown',
      ({ key, target }) => {
        // Escape counts only inside the editor's own element. The listener captures at the
        // document, so it runs before handlers on the elements below.
        if (key !== 'Escape' || !(target instanceof Element && target.closest('#editor_sdk'))) return;
        if (button.pressed) {
          this.modeAlwaysSetStyle = false;
          this.api?.SetPaintFormat(c_oKweFormatPainterState.kOff);
        }
        if (this.toolbar.btnHighlightColor.pressed) this.api?.SetMarkerFormat(false);
      },
      { capture: true },
    );
    button.on('click', () => {
      const { kOn, kOff } = c_oKweFormatPainterState;
      this.run('Copy Style', () => this.api?.SetPaintFormat(button.pressed ? kOn : kOff));
    });
    // A browser sends two clicks before a double click, so the pressed state and kMultiple are set
    // outright here, whatever those clicks left behind.
    button.cmpEl.addEventListener('dblclick', () => {
      if (!this.api) return;
      this.modeAlwaysSetStyle = true;
      button.toggle(true, true);
      this.api.SetPaintFormat(c_oKweFormatPainterState.kMultiple);
    });
  }

  // What holds at the cursor

  onApiTextPr(textPr: kwe_CTextPr): void {
    const { buttons, cmbFontName, cmbFontSize } = this.toolbar;
    for (const [name, property] of Object.entries(textSwitches) as [keyof typeof textSwitches, 'Bold'][])
      this.press(buttons[name], textPr[property] === true);
    const { VertAlign } = textPr;
    // The two buttons are painted only when the baseline differs from the last one seen;
    // putBaseline clears that memory to force it.
    if (VertAlign !== this._state.valign) {
      this._state.valign = VertAlign;
      this.press(buttons.superscript, VertAlign === vertalign_SuperScript);
      this.press(buttons.subscript, VertAlign === vertalign_SubScript);
    }
    cmbFontName.onApiChangeFontInternal(textPr.get_FontFamily()?.get_Name() ?? '');
    const size = String(textPr.get_FontSize() ?? '');
    // The field is left alone while it has the focus, so a callback does not overwrite a size
    // being typed.
    if (document.activeElement !== cmbFontSize._input && cmbFontSize.getRawValue() !== size) cmbFontSize.setValue(size);
  }

  private press(button: Button, isPressed: boolean): void {
    if (button.pressed !== isPressed) button.toggle(isPressed, true);
  }

  onApiParagraph(record: kwe_CParagraphProperty): void {
    // Kept for the alignment buttons, which need its direction when one is released.
    this._state.paragraph = record;
    const { toolbar } = this;
    for (const [name, alignment] of Object.entries(alignments) as [keyof typeof alignments, number][])
      this.press(toolbar.buttons[name], record.get_Jc() === alignment);
    toolbar.listLabel = record.get_ListLabel() ?? '';
    this.press(toolbar.btnMarkers, record.get_ListKind() === 'bullet');
    this.press(toolbar.btnNumbers, record.get_ListKind() === 'number');
    const { Line, LineRule } = record.get_Spacing();
    const lineMenu = toolbar.btnLineSpace.menu as Menu;
    // The old tick goes first, because the new spacing may match none of the offered ones. Only
    // automatic spacing is compared, and a difference under 0.005 counts as equal.
    lineMenu.clearAll(true);
    const place =
      LineRule === linerule_Auto ? lineSpacings.findIndex((one) => Math.abs(one - (Line ?? 0)) < 0.005) : -1;
    // The index comes from lineSpacings, so the menu must begin with its items in the same order.
    if (place >= 0) lineMenu.items[place]!.setChecked(true, true);
    this.showStyle(record.get_StyleName());
  }

  private showStyle(name: string | undefined): void {
    const { menuPicker } = this.toolbar.listStyles;
    const record = menuPicker.store.findWhere({ name });
    if (record === menuPicker.getSelectedRec()) return;
    menuPicker.selectRecord(record, true);
    // A style missing from the list selects nothing; the box is then filled from the first style,
    // with false as the flag.
    this.toolbar.listStyles.fillComboView(record ?? menuPicker.store.at(0), Boolean(record));
  }
}
