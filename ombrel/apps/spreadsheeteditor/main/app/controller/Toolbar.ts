/*
 * Connects the ribbon with the engine in both directions. Launch builds the view and binds its
 * controls; handlers then pass commands through run, which calls the engine if there is one and
 * completes the toolbar afterwards. In the other direction, a change of selection leads to
 * showLook, which sets pressed buttons, fields, tabs and locks from the active cell. Handlers also
 * call showLook when a command was refused or cancelled, because a button or field may then show
 * something that the cell doesn't have.
 */
import { c_oKweMergeOptions, type kwe_CCellInfo } from '#pravik/cell/api/cellInfo.ts';
import { c_oKweVAlign } from '#pravik/common/base/codes/cellFormatting.ts';
import { c_oKweFormatPainterState as Painter } from '#pravik/common/base/codes/formatPainter.ts';
import {
  align_Center,
  align_Left,
  align_Right,
  vertalign_Baseline,
  vertalign_SubScript,
  vertalign_SuperScript,
} from '#pravik/common/base/codes/textFormatting.ts';
import type { kwe_CColor } from '#pravik/common/format/interface/kwe_CColor.ts';
import { oNumFormatCache } from '#pravik/common/numbers/formatCache.ts';
import type { Button } from '../../../../common/main/lib/component/Button.ts';
import type { ButtonColored } from '../../../../common/main/lib/component/ButtonColored.ts';
import type { ColorMenu } from '../../../../common/main/lib/component/colors/ColorMenu.ts';
import type { ComboBox } from '../../../../common/main/lib/component/fields/ComboBox.ts';
import type { Menu } from '../../../../common/main/lib/component/menus/Menu.ts';
import type { MenuItem } from '../../../../common/main/lib/component/menus/MenuItem.ts';
import { warning } from '../../../../common/main/lib/component/messageBoxes.ts';
import { Controller } from '../../../../common/main/lib/core/Controller.ts';
import { NotificationCenter } from '../../../../common/main/lib/core/NotificationCenter.ts';
import { texts } from '../../../../common/main/lib/util/Locale.ts';
import { lockControls } from '../../../../common/main/lib/util/lockControls.ts';
import { strings } from '../../../../common/main/lib/util/strings.ts';
import { type PaletteColor, ThemeColor } from '../../../../common/main/lib/util/ThemeColor.ts';
import { type Api, themeColorsOf } from '../engine.ts';
import { fitCellCommands } from '../view/cellCommands.ts';
import { openFormatDialog } from '../view/openFormatDialog.ts';
import {
  customFormatCaption,
  moreFormats,
  numberFormats,
  type SheetButtonName,
  Toolbar as ToolbarView,
  thickLine,
  thinLine,
} from '../view/Toolbar.ts';
import { hasCells, type MenuCommand } from '../view/tabs/RibbonTab.ts';

const t = texts('SSE.Controllers.Toolbar', {
  warnMerge: 'Merged cells keep only the content of the first one. Do you want to go on?',
});

/**
 * The largest size the size field accepts, itself included. The buttons that step the size don't
 * pass through this check.
 */
const largestFont = 409;
/**
 * The keys are names of buttons. Both this table and the next serve twice: to bind the clicks, and
 * to find the button to press for the active cell.
 */
const alignments = { alignleft: align_Left, aligncenter: align_Center, alignright: align_Right } as const;
const verticalAlignments = {
  aligntop: c_oKweVAlign.Top,
  alignmiddle: c_oKweVAlign.Center,
  alignbottom: c_oKweVAlign.Bottom,
} as const;

/** Turns what is pressed on the ribbon into commands of the engine, and shows there how the active cell looks. */
export class Toolbar extends Controller {
  /**
   * Unset until onLaunch. Other controllers add their own buttons to this view, so they have to
   * launch later.
   */
  toolbar!: ToolbarView;
  private api: Api | null = null;

  override onLaunch(): void {
    // The view comes first, since each binding below reads its controls. The engine is still
    // missing at this point, so handlers look it up when they run.
    this.toolbar = new ToolbarView();
    this.bindButtons();
    this.bindPainter();
    this.bindCommands();
    this.bindFields();
    this.bindColors();
    this.bindMenus();
  }

  setApi(api: Api): void {
    this.api = api;
    // A null from the engine is not replaced by the default of showLook, which stands in for
    // undefined only. The ribbon then stays as it is.
    api.kwe_registerCallback('kwe_onSelectionChanged', (info: kwe_CCellInfo | null) => this.showLook(info));
    api.kwe_registerCallback('kwe_onSendThemeColors', () => this.showThemeColors(api));
    // The button follows the state in the engine, so it stays pressed for kOn and kMultiple alike
    // and comes up when the engine itself ends the painting.
    api.kwe_registerCallback('kwe_onPaintFormatChanged', (state: number) =>
      this.toolbar.buttons.get('copystyle')!.toggle(state !== Painter.kOff, true),
    );
  }

  onDocumentReady(): void {
    const { api } = this;
    // Without an engine there are no fonts, colors or cells to show, so setApi has to come before
    // this.
    if (!api) return;
    NotificationCenter.trigger(
      'fonts:load',
      api.kwe_getFontNames().map((name) => ({ attributes: { name } })),
    );
    this.showThemeColors(api);
    this.showLook();
  }

  private showThemeColors(api: Api): void {
    const { btnFontColor, btnFill, borderColors } = this.toolbar;
    const colors = themeColorsOf(api);
    for (const menu of [btnFontColor, btnFill, borderColors]) menu.updateColors(colors);
  }

  /** Commands that menus have too. */
  private onCommand(name: string): void {
    this.getApplication().getController('Menus')?.run(name);
  }

  private run(command: (api: Api) => void): void {
    if (this.api) command(this.api);
    // Completes the toolbar even when there was no engine to run the command.
    this.toolbar.complete();
  }

  /** Most commands find all that was typed in its cells. Where these can't take it, people hear why. */
  private runCommand({ isForTyping }: Pick<MenuCommand, 'isForTyping'>, run: (api: Api) => void): void {
    this.run((api) => {
      // Here `run` is the parameter, not the method of the same name. Commands marked isForTyping
      // skip takeTyped and so leave the typing open; for the others a refusal by takeTyped ends
      // the command.
      if (isForTyping || api.takeTyped()) run(api);
    });
  }

  private bindButtons(): void {
    const on = (name: SheetButtonName, command: (api: Api, isPressed: boolean) => void): void =>
      this.toolbar.buttons.get(name)!.on('click', ({ pressed }: Button) => this.run((api) => command(api, pressed)));
    // These commands exist in menus as well, so they go to the Menus controller by name and don't
    // pass through run here.
    for (const name of ['cut', 'copy', 'paste', 'find', 'replace', 'sortup', 'sortdown'] as const)
      this.toolbar.buttons.get(name)!.on('click', () => this.onCommand(name));
    on('incfont', (api) => api.kwe_changeFontSize(true));
    on('decfont', (api) => api.kwe_changeFontSize(false));
    on('bold', (api, isOn) => api.kwe_setBold(isOn));
    on('italic', (api, isOn) => api.kwe_setItalic(isOn));
    on('underline', (api, isOn) => api.kwe_setUnderline(isOn));
    on('strikeout', (api, isOn) => api.kwe_setStrikeout(isOn));
    // Superscript and subscript are two values of one baseline setting. Turning one on therefore
    // replaces the other, and turning either off returns to the baseline.
    on('superscript', (api, isOn) => api.kwe_setBaseline(isOn ? vertalign_SuperScript : vertalign_Baseline));
    on('subscript', (api, isOn) => api.kwe_setBaseline(isOn ? vertalign_SubScript : vertalign_Baseline));
    on('wrap', (api, isOn) => api.kwe_setWrap(isOn));
    on('decoffset', (api) => api.kwe_stepIndent(false));
    on('incoffset', (api) => api.kwe_stepIndent(true));
    // Releasing a horizontal alignment sends null, which clears it. The vertical ones below have
    // no such state and send their value on every click.
    for (const [name, align] of Object.entries(alignments) as [keyof typeof alignments, number][])
      on(name, (api, isOn) => api.kwe_setAlign(isOn ? align : null));
    for (const [name, align] of Object.entries(verticalAlignments) as [keyof typeof verticalAlignments, number][])
      on(name, (api) => api.kwe_setVerticalAlign(align));
    on('percent', (api) => api.kwe_setNumFormat('0%'));
    on('thousands', (api) => api.kwe_setNumFormat('#,##0.00'));
    // The decimals are shifted only after typed content has been taken. If it can't be, the number
    // format stays as it was.
    on('incdecimal', (api) => api.takeTyped() && api.kwe_shiftDecimals(1));
    on('decdecimal', (api) => api.takeTyped() && api.kwe_shiftDecimals(-1));
    // The step is ten points of percent and not a factor: 100 goes to 110, and 110 back to 100. No
    // limits are applied here.
    on('zoomin', (api) => api.zoom(api.view.sheetZoom.percent + 10));
    on('zoomout', (api) => api.zoom(api.view.sheetZoom.percent - 10));
    on('filter', (api) => api.kwe_toggleFilter());
  }

  /** A click picks formatting up for the next selection, a double click for all until it is put away. */
  private bindPainter(): void {
    const button = this.toolbar.buttons.get('copystyle')!;
    button.on('click', ({ pressed }: Button) =>
      this.run((api) => api.SetPaintFormat(pressed ? Painter.kOn : Painter.kOff)),
    );
    // The browser sends the two clicks before the double click, so their states reach the engine
    // first. kMultiple comes last and is the one that stays.
    button.cmpEl.addEventListener('dblclick', () => this.run((api) => api.SetPaintFormat(Painter.kMultiple)));
    document.addEventListener(
      'keydown',
      ({ key }) => {
        // Listening in the capture phase catches Escape before elements further down can stop it.
        // The key is not consumed, so they still get it too.
        if (key === 'Escape' && button.pressed) this.api?.SetPaintFormat(Painter.kOff);
      },
      { capture: true },
    );
  }

  private bindCommands(): void {
    for (const [button, command] of this.toolbar.commands) {
      // A command that makes its own menu gets a way to look up the engine, as there is none yet,
      // and a runner that applies the isForTyping mark of the command to whatever is chosen.
      if (command.makeMenu) {
        button.setMenu(
          command.makeMenu(
            () => this.api,
            (chosen) => this.runCommand(command, chosen),
          ),
        );
        continue;
      }
      const menu = button.menu as Menu;
      if (command.menuFor)
        menu.on('show:before', () => {
          // The items depend on the state of the engine, so they are thrown away and built anew at
          // each opening. Each one carries its command as its value for the click handler below,
          // and gets a check mark only if isChecked is defined.
          menu.removeAll();
          for (const item of this.api ? command.menuFor!(this.api) : [])
            menu.addItem({
              caption: item.caption,
              value: item,
              checkable: item.isChecked !== undefined,
              checked: item.isChecked ?? false,
            });
        });
      if (command.menu)
        menu.on('show:before', () => {
          // A fixed menu keeps its items. Only whether each can be used is worked out again at
          // each opening.
          for (const item of menu.items) item.setDisabled(!this.isOffered(item.value as MenuCommand));
        });
      if (command.menu || command.menuFor)
        menu.on('item:click', (_menu: Menu, { value }: MenuItem) => {
          const item = value as unknown as MenuCommand;
          // The chosen item decides by its own isForTyping, not by that of the command behind the
          // button.
          this.runCommand(item, (api) => item.run(api));
        });
      else
        button.on('click', ({ pressed }: Button) => {
          this.runCommand(command, (api) => command.run?.(api, pressed));
          // A dialog may leave all as it was.
          if (command.isOn) this.showLook();
        });
    }
  }

  private isOffered(command: Pick<MenuCommand, 'isOffered'>): boolean {
    // Only a plain false refuses. Without an engine, or without an isOffered function, the command
    // counts as offered.
    return !this.api || command.isOffered?.(this.api) !== false;
  }

  private bindFields(): void {
    const { cmbFontName, cmbFontSize } = this.toolbar;
    cmbFontName.on('selected', (_combo: ComboBox, { name }: { name: string }) => {
      this.run((api) => name && api.kwe_setFontName(name));
      // An emptied field shows the font again.
      if (!name) this.showLook();
    });
    const onSize = (_combo: ComboBox, { value }: { value: unknown }): void => {
      // Rounds to half points: 10.3 doubles to 20.6, rounds to 21 and gives 10.5, while 10.2 gives
      // 10. Text that is no number becomes NaN, fails both comparisons below and is treated like a
      // size out of range.
      const points = Math.round(strings.parseFloat(String(value)) * 2) / 2;
      const isSize = points >= 1 && points <= largestFont;
      this.run((api) => (isSize ? api.kwe_setFontSize(points) : this.showLook()));
    };
    cmbFontSize.on({ selected: onSize, 'changed:after': onSize });
  }

  private bindColors(): void {
    const { btnFontColor, btnFill } = this.toolbar;
    const setFont = (): void => {
      const { color } = btnFontColor;
      // Null stands for the automatic color, and is also sent when no color has been chosen. A
      // click on the button itself applies the current color again.
      const chosen = btnFontColor.isAutoColor() || !color ? null : ThemeColor.getRgbColor(color);
      this.run((api) => api.kwe_setFontColor(chosen));
    };
    btnFontColor.on({ 'color:select': setFont, 'auto:select': setFont, click: setFont });
    // No color and 'transparent' both become null, so they take the fill away instead of painting
    // one.
    const setFill = ({ color }: ButtonColored): void =>
      this.run((api) => api.kwe_setFillColor(color && color !== 'transparent' ? ThemeColor.getRgbColor(color) : null));
    btnFill.on({ 'color:select': setFill, click: setFill });
  }

  private bindMenus(): void {
    const { btnBorders, borderColors, btnMerge, btnNumFormat, btnInsert, btnDelete, btnClear } = this.toolbar;
    const onItem = (button: Button, choose: (item: MenuItem) => void): void =>
      (button.menu as Menu).on('item:click', (_menu: Menu, item: MenuItem) => choose(item));
    // The last kind and color live in this closure, so a click on the button repeats the last
    // border. Before any choice that is 'lrtbm' without a color.
    let kind = 'lrtbm';
    let borderColor: kwe_CColor | null = null;
    const draw = (): void =>
      this.run((api) =>
        kind === 'thick'
          ? api.kwe_setBorders('lrtb', thickLine, borderColor)
          : api.kwe_setBorders(kind, thinLine, borderColor),
      );
    btnBorders.on('click', draw);
    onItem(btnBorders, ({ value, iconCls }) => {
      if (typeof value !== 'string') return;
      kind = value;
      btnBorders.setIconCls(`toolbar__icon ${iconCls}`);
      draw();
    });
    // Picking a color only stores it and marks it in the menu. Nothing is drawn until the next
    // click on the button or choice of a border.
    borderColors.on({
      'color:select': (_menu: ColorMenu, color: PaletteColor) => {
        borderColor = ThemeColor.getRgbColor(color);
        borderColors.select(color);
      },
      'auto:select': () => {
        borderColor = null;
        borderColors.select('auto');
      },
    });
    (btnMerge.menu as Menu).on('show:before', () => {
      const isAlone = this.api?.view.selectedRange.isOneCell() === true;
      const isMerged = this.api?.kwe_has('selectedMerged') === true;
      // Unmerging needs merged cells in the selection. Of the ways to merge, a single cell leaves
      // only 'center' open, since the others need more cells to join.
      for (const item of (btnMerge.menu as Menu).items)
        item.setDisabled(item.value === 'unmerge' ? !isMerged : isAlone && item.value !== 'center');
    });
    btnMerge.on('click', ({ pressed }: Button) => this.merge(pressed ? 'center' : 'unmerge'));
    onItem(btnMerge, ({ value }) => this.merge(String(value)));
    onItem(btnNumFormat, ({ value }) => {
      // The entry for more formats opens a dialog and changes nothing by itself, so it bypasses
      // run. All other values are formats for the engine.
      if (value !== moreFormats) this.run((api) => api.kwe_setNumFormat(value as string | number));
      else if (this.api) void openFormatDialog(this.api);
    });
    for (const button of [btnInsert, btnDelete, btnClear]) onItem(button, ({ value }) => this.onCommand(String(value)));
    for (const { menu } of [btnInsert, btnDelete]) fitCellCommands(menu as Menu, () => this.api);
  }

  private merge(kind: string): void {
    const apply = (): void =>
      this.run((api) => {
        if (kind === 'unmerge') api.kwe_unmergeCells();
        else api.kwe_mergeCells({ isCentered: kind === 'center', isAcross: kind === 'across' });
      });
    // Typed content is taken first, so that the check for loss below sees it in its cell. On a
    // refusal the button has already toggled itself, and showLook sets it back.
    if (!this.api?.takeTyped()) {
      this.showLook();
      return;
    }
    // Unmerging, and merging where no content would be lost, need no question and happen at once.
    if (kind === 'unmerge' || !this.api.kwe_isMergeLossy(kind === 'across')) {
      apply();
      return;
    }
    warning({
      msg: t.warnMerge,
      buttons: ['yes', 'no'],
      primary: 'yes',
      // The answer comes after this method has returned, so the merge has to happen in the
      // callback. Any answer but 'yes' leaves the cells alone and restores the button.
      callback: (result) => {
        if (result === 'yes') apply();
        else this.showLook();
        this.toolbar.complete();
      },
    });
  }

  /** Shows how the active cell looks. */
  private showLook(info = this.api?.kwe_getCellInfo()): void {
    // Called without an argument, this asks the engine itself. Without cell info nothing below
    // runs, which is also why the later uses of the engine can do without a check.
    const look = info?.kwe_getXfs();
    if (!look) return;
    const { buttons, cmbFontName, cmbFontSize, btnMerge, btnNumFormat } = this.toolbar;
    // While text in a drawing is being edited, commands for cells are not offered, whatever
    // hasCells says.
    this.toolbar.offer({
      cells: !this.api!.drawnTexts && hasCells(this.api!),
      letters: look.hasLetters,
      paragraphs: look.hasParagraphs,
    });
    // On a protected sheet objects are locked unless its permissions allow them.
    const isProtected = this.api!.kwe_isSheetProtected() && !this.api!.kwe_getPermissions().objects;
    this.toolbar.lockToolbar('Objects', isProtected);
    // Toggles only where the state differs, and passes over names that have no button in the view.
    const press = (button: Button | undefined, isPressed: boolean): void => {
      if (button && button.pressed !== isPressed) button.toggle(isPressed, true);
    };
    press(buttons.get('bold'), look.isBold);
    press(buttons.get('italic'), look.isItalic);
    press(buttons.get('underline'), look.isUnderlined);
    press(buttons.get('strikeout'), look.isStruck);
    press(buttons.get('superscript'), look.baseline === vertalign_SuperScript);
    press(buttons.get('subscript'), look.baseline === vertalign_SubScript);
    press(buttons.get('wrap'), look.isWrapped);
    // Any kind of merge presses the button, so the next click on it releases it and unmerges.
    press(btnMerge, info!.kwe_getMerge() !== c_oKweMergeOptions.None);
    press(buttons.get('filter'), info!.kwe_getAutoFilterInfo() !== null);
    // At most one button matches. An alignment outside the table leaves all three released.
    for (const [name, align] of Object.entries(alignments))
      press(buttons.get(name as SheetButtonName), look.align === align);
    for (const [name, align] of Object.entries(verticalAlignments))
      press(buttons.get(name as SheetButtonName), look.verticalAlign === align);
    for (const { action, isShown } of this.toolbar.ribbonTabs)
      if (isShown) this.toolbar.showTab(action, isShown(this.api!));
    // A command without isOn or isOffered keeps its button as it is; only those that define them
    // are read from the engine.
    for (const [button, command] of this.toolbar.commands) {
      if (command.isOn) press(button, command.isOn(this.api!));
      if (command.isOffered) lockControls('idle', !this.isOffered(command), { array: [button] });
    }
    cmbFontName.onApiChangeFontInternal(look.fontName);
    // Drawings can have texts of several sizes.
    const size = look.fontSize ? String(look.fontSize) : '';
    // The field is left alone while somebody types in it, as this also runs on changes of the
    // selection and would overwrite a half typed size.
    if (document.activeElement !== cmbFontSize._input && cmbFontSize.getRawValue() !== size) cmbFontSize.setValue(size);
    const kind = oNumFormatCache.get(look.format).getType();
    // The list is searched by the type of the format and not by its code, so different codes of
    // one type share a caption. Types that aren't listed show the caption for custom formats.
    const known = numberFormats.find(({ type }) => type === kind);
    btnNumFormat.setCaption((known?.caption ?? customFormatCaption)());
  }
}
