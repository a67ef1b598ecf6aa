/*
 * Builds the menu items that layer, align, distribute, group, merge, turn and flip the selected
 * drawings. An item carries its command as its value; a click hands that to the `run` function of
 * the menu's owner, which supplies the api. `ArrangeItems` keeps the items whose state changes,
 * and `update` has to be called with the current api to enable, check or hide them. Whether
 * drawings align with the page or with each other is shared by all instances.
 */
import type { DrawingSide } from '#pravik/common/api/drawingApi.ts';
import { c_oKweLayer } from '#pravik/common/interaction/commands/stacking.ts';
import type { PathOperation } from '#pravik/common/shapes/geometry/PathBoolean.ts';
import { addIcons } from '../../component/icons/sprite.ts';
import { loadPart } from '../../component/loadPart.ts';
import { Menu } from '../../component/menus/Menu.ts';
import { MenuItem, type MenuItemOptions } from '../../component/menus/MenuItem.ts';
import { info } from '../../component/messageBoxes.ts';
import { quietNotice } from '../../component/quietNotice.ts';
import type { FrameApi } from '../../core/engine.ts';
import { drawingTexts as t } from './texts.ts';

addIcons({ 'btn-merge-shapes': { line: 'M3.5 3.5h9v4h4v9h-9v-4h-4z', accent: 'M7.5 7.5h5v5h-5z' } });

/** What an item of a menu does with the selected drawings. */
export type DrawingCommand = (api: FrameApi) => void;

/**
 * The command itself is the value of the item, so that a click needs no table to find it.
 */
export const drawingItem = (caption: string, command: DrawingCommand, iconCls?: string): MenuItemOptions => ({
  caption,
  value: command,
  ...(iconCls && { iconCls }),
});
/**
 * Has no value, so a click on it would run nothing.
 */
export const divider: MenuItemOptions = { caption: '--' };

/** The menu that opens beside an item. */
export function sideMenu(items: readonly (MenuItem | MenuItemOptions)[], run: (command: DrawingCommand) => void): Menu {
  const menu = new Menu({ menuAlign: 'tl-tr', items });
  menu.on('item:click', (_menu: Menu, { value }: MenuItem) => {
    // Some items have no command: those that choose between page and selection, and those that
    // only open another menu.
    if (typeof value === 'function') run(value as DrawingCommand);
  });
  return menu;
}

/**
 * The order is that of the menu. The side is also part of the icon's name: 'left' shows
 * 'btn-align-left'.
 */
const sides = [
  ['left', 'textLeft'],
  ['center', 'textCenter'],
  ['right', 'textRight'],
  ['top', 'textTop'],
  ['middle', 'textMiddle'],
  ['bottom', 'textBottom'],
] as const satisfies readonly (readonly [DrawingSide, keyof typeof t])[];

/**
 * The operation goes to the engine as it stands here, and the second word is the key of its
 * caption.
 */
const merges = [
  ['unite', 'textUnite'],
  ['exclude', 'textExclude'],
  ['divide', 'textDivide'],
  ['intersect', 'textIntersect'],
  ['subtract', 'textSubtract'],
] as const satisfies readonly (readonly [PathOperation, keyof typeof t])[];

/** Shapes that have nothing in common have no intersection. What comes of several has room for the text of one. */
async function merge(api: FrameApi, operation: PathOperation): Promise<void> {
  // Asked before merging, while the selected shapes are still there with their texts; afterwards
  // the answer would be about the result.
  const isTextLost = api.kwe_losesTextWhenMerged();
  const isDone = await loadPart(() => api.kwe_mergeSelectedShapes(operation));
  // Only an exact false means that nothing is left. When `loadPart` gives undefined, neither
  // message appears.
  if (isDone === false) info({ msg: t.textNothingLeft });
  else if (isDone && isTextLost) quietNotice(t.textWordsGone, document.body);
}

/** The items that bring drawings into order: on the ribbon and in the menu of a drawing. */
export class ArrangeItems {
  /** What drawings are in line with, in all menus: the page, or each other. */
  static #isToPage = false;
  /**
   * Holds the same objects that `update` changes, so a menu made of them follows without being
   * built again.
   */
  readonly items: (MenuItem | MenuItemOptions)[];
  readonly #group = new MenuItem(drawingItem(t.textGroup, (api) => api.kwe_groupDrawings(), 'btn-img-group'));
  readonly #ungroup = new MenuItem(drawingItem(t.textUngroup, (api) => api.kwe_ungroupDrawings()));
  /**
   * This item and the next share a toggle group, so that one choice replaces the other.
   */
  readonly #toEachOther = new MenuItem({ caption: t.textToEachOther, checkable: true, toggleGroup: 'drawings-align' });
  readonly #toPage = new MenuItem({ caption: t.textToPage, checkable: true, toggleGroup: 'drawings-align' });
  readonly #distribute = [
    new MenuItem(drawingItem(t.textDistributeAcross, (api) => api.kwe_distributeDrawings(true, this.#isToSelection()))),
    new MenuItem(drawingItem(t.textDistributeDown, (api) => api.kwe_distributeDrawings(false, this.#isToSelection()))),
  ];
  /**
   * This and the next two are set in the constructor, as their menus need `run`, which field
   * initializers can't see.
   */
  readonly #align: MenuItem;
  readonly #merge: MenuItem;
  readonly #turn: MenuItem;
  readonly #layers: MenuItem[];

  constructor(run: (command: DrawingCommand) => void) {
    for (const item of [this.#toEachOther, this.#toPage])
      item.on('toggle', (_item: MenuItem, isChecked: boolean) => {
        // Only the item that becomes checked writes the choice; the one that loses its mark must
        // not overwrite it.
        if (isChecked) ArrangeItems.#isToPage = item === this.#toPage;
      });
    this.#align = new MenuItem({
      caption: t.textAlign,
      iconCls: 'btn-img-align',
      menu: sideMenu(
        [
          ...sides.map(([side, caption]) =>
            drawingItem(t[caption], (api) => api.kwe_alignDrawings(side, this.#isToSelection()), `btn-align-${side}`),
          ),
          divider,
          ...this.#distribute,
          divider,
          this.#toEachOther,
          this.#toPage,
        ],
        run,
      ),
    });
    this.#turn = new MenuItem({
      caption: t.textTurn,
      iconCls: 'btn-rotate-90',
      menu: sideMenu(
        [
          drawingItem(t.textTurnRight, (api) => api.kwe_turnDrawings(90), 'btn-rotate-90'),
          drawingItem(t.textTurnLeft, (api) => api.kwe_turnDrawings(-90), 'btn-rotate-270'),
          drawingItem(t.textFlipAcross, (api) => api.kwe_flipDrawings(true), 'btn-flip-hor'),
          drawingItem(t.textFlipDown, (api) => api.kwe_flipDrawings(false), 'btn-flip-vert'),
        ],
        run,
      ),
    });
    this.#merge = new MenuItem({
      caption: t.textMerge,
      iconCls: 'btn-merge-shapes',
      menu: sideMenu(
        merges.map(([operation, caption]) => drawingItem(t[caption], (api) => void merge(api, operation))),
        run,
      ),
    });
    const layers = [
      drawingItem(t.textToFront, (api) => api.kwe_setDrawingLayer(c_oKweLayer.BringToFront), 'btn-img-frwd'),
      drawingItem(t.textForward, (api) => api.kwe_setDrawingLayer(c_oKweLayer.BringForward)),
      drawingItem(t.textBackward, (api) => api.kwe_setDrawingLayer(c_oKweLayer.SendBackward)),
      drawingItem(t.textToBack, (api) => api.kwe_setDrawingLayer(c_oKweLayer.SendToBack), 'btn-img-bkwd'),
    ].map((options) => new MenuItem(options));
    this.#layers = layers;
    this.items = [...layers, divider, this.#align, this.#group, this.#ungroup, this.#merge, divider, this.#turn];
  }

  #isToSelection(): boolean {
    // Commands call this when they run, not when the menu is built, so they follow a choice made
    // since, even in another menu.
    return !ArrangeItems.#isToPage;
  }

  /** Offers what can be done with what is selected. */
  update(api: FrameApi | null): void {
    // The api may be null; then the checks below yield undefined or false, and the commands are
    // disabled.
    const controller = api?.getGraphicController();
    const canArrange = api?.kwe_canArrange() ?? false;
    // Between themselves, the outermost stay.
    const least = this.#isToSelection() ? 3 : 2;
    // With two drawings selected, distributing on the page is possible (2 is not below 2), but
    // between themselves it is not (2 is below 3). Without a controller the count is 0, which
    // disables both.
    for (const item of this.#distribute) item.setDisabled((controller?.getSelectedArray().length ?? 0) < least);
    for (const item of this.#layers) item.setDisabled(!canArrange);
    // A sheet has no page: there, a single drawing has nothing to be in line with.
    const hasPage = controller?.drawingObjects.getSize !== undefined;
    // The choice may have been made in the menu of another instance, so the mark is set again from
    // the shared value.
    (this.#isToSelection() ? this.#toEachOther : this.#toPage).setChecked(true, true);
    for (const item of [this.#toEachOther, this.#toPage]) item.setVisible(hasPage);
    // Besides the permission to arrange, aligning needs a span to align within, and that depends
    // on the choice between page and selection.
    this.#align.setDisabled(!canArrange || !controller?.getArrangingSpan(true, this.#isToSelection()));
    this.#turn.setDisabled(!api?.kwe_canTurnDrawings());
    this.#group.setDisabled(!api?.kwe_canGroup());
    this.#merge.setDisabled(!api?.kwe_canMergeShapes());
    this.#ungroup.setDisabled(!api?.kwe_canUngroup());
  }
}
