/*
 * Builds the context menu of selected drawings, and lets other code add actions to it or to the
 * menus of texts. Actions registered in `drawingActions` become items of each `DrawingMenu`, while
 * `offerInText` adds one to a text menu when that opens. Both ways share `actionItem`, which
 * builds the item, and `updateItem`, which shows, hides or disables it. `DrawingMenu` takes its
 * arranging items from `ArrangeItems`, and its `update` must run with the current api for the
 * items to fit the selection.
 */
import { c_oKweWrapStyle2 } from '#pravik/common/base/codes/binary/documentDrawings.ts';
import { kwe_CImgProperty } from '#pravik/common/format/interface/drawingProperties.ts';
import { loadDialog } from '../../component/loadPart.ts';
import { Menu } from '../../component/menus/Menu.ts';
import { MenuItem, type MenuItemOptions } from '../../component/menus/MenuItem.ts';
import type { FrameApi } from '../../core/engine.ts';
import { NotificationCenter } from '../../core/NotificationCenter.ts';
import { Registry } from '../../core/Registry.ts';
import { ArrangeItems, type DrawingCommand, divider, drawingItem, sideMenu } from './arrangeMenu.ts';
import { drawingTexts as t } from './texts.ts';

/** Something that can be done with some drawings, in their menu. */
export interface DrawingAction {
  /**
   * Called once for each item, when that is built; a caption that changes later doesn't reach the
   * item.
   */
  caption(): string;
  icon?: string;
  /**
   * Asked at each update; false hides the whole item, with the menu beside it.
   */
  isOffered(api: FrameApi): boolean;
  /**
   * Takes precedence over `items`: an action that has both becomes a plain item without a menu.
   */
  run?: DrawingCommand;
  /** What a menu beside it offers. */
  items?: readonly { caption(): string; run: DrawingCommand; isPossible?(api: FrameApi): boolean }[];
}
export const drawingActions = new Registry<DrawingAction>();

function actionItem(
  { caption, icon: iconCls, items, run: command }: DrawingAction,
  run: (command: DrawingCommand) => void,
): MenuItem {
  if (command) return new MenuItem(drawingItem(caption(), command, iconCls));
  const others = items?.map((one) => drawingItem(one.caption(), one.run)) ?? [];
  return new MenuItem({ caption: caption(), iconCls, menu: sideMenu(others, run) });
}

/** Shows the item of an action where that is offered; what would do nothing at the moment is grey. */
function updateItem(item: MenuItem, action: DrawingAction, api: FrameApi): void {
  // What is possible inside the menu is asked only if the action is offered, so `isPossible` can
  // rely on that.
  const isOffered = action.isOffered(api);
  item.setVisible(isOffered);
  if (!isOffered || !(item.menu instanceof Menu)) return;
  // The menu was made from the same list in the same order, with no dividers between, so an entry
  // and its item share their index. Entries without `isPossible` stay as they are.
  for (const [at, { isPossible }] of (action.items ?? []).entries())
    if (isPossible) item.menu.items[at]?.setDisabled(!isPossible(api));
}

/** Offers at the end of the menus for texts what can be done with the drawing around the text: a menu beside it. */
export function offerInText(action: DrawingAction): void {
  // One item for each menu, however often it opens. The weak map doesn't keep a menu alive that
  // nobody else uses.
  const itemsInText = new WeakMap<Menu, MenuItem>();
  NotificationCenter.on('contextmenu:open', (menu: Menu, api: FrameApi) => {
    // The menu of drawings gets its actions through `drawingActions` instead.
    if (menu instanceof DrawingMenu) return;
    // A menu gets the item only once the action is offered there for the first time. From then on
    // the item stays, and `updateItem` hides it where it doesn't apply.
    if (!itemsInText.has(menu) && action.isOffered(api)) {
      const item = actionItem(action, (command) => {
        command(api);
        NotificationCenter.trigger('edit:complete', menu);
      });
      itemsInText.set(menu, item);
      menu.addItem(item);
    }
    const item = itemsInText.get(menu);
    if (item) updateItem(item, action, api);
  });
}

/** How texts can flow around drawings. */
export const wrapStyles = [
  ['Inline', 'textInline', 'btn-wrap-inline'],
  ['Square', 'textSquare', 'btn-img-wrap'],
  ['Tight', 'textTight', 'btn-img-wrap'],
  ['Through', 'textThrough', 'btn-wrap-through'],
  ['TopAndBottom', 'textTopBottom', 'btn-wrap-topbottom'],
  ['InFront', 'textInFront', 'btn-img-frwd'],
  ['Behind', 'textBehind', 'btn-img-bkwd'],
] as const satisfies readonly (readonly [keyof typeof c_oKweWrapStyle2, keyof typeof t, string])[];

/** The menu of selected drawings. `onCommand` gets the names of commands that texts have as well. */
export class DrawingMenu extends Menu {
  readonly #arrange: ArrangeItems;
  readonly #wrapping: MenuItem;
  readonly #boundary: MenuItem;
  readonly #link: MenuItem;
  readonly #removeLink: MenuItem;
  readonly #comingAndGoing: readonly MenuItem[];
  readonly #actions: [DrawingAction, MenuItem][] = [];

  constructor(run: (command: DrawingCommand) => void, onCommand: (name: string) => void) {
    // Until `super` has run, `this` can't be used, so the items are built as constants and put
    // into the fields afterwards.
    const arrange = new ArrangeItems(run);
    // The command ignores the api and passes on a name, yet it still goes through `run`: Cut calls
    // `onCommand` with 'cut' only when `run` executes it.
    const named = (caption: string, name: string, icon?: string): MenuItemOptions =>
      drawingItem(caption, () => onCommand(name), icon);
    const boundary = new MenuItem(drawingItem(t.textWrapBoundary, (api) => api.kwe_startEditWrapOutline(), 'btn-edit'));
    const wrapping = new MenuItem({
      caption: t.textWrapping,
      iconCls: 'btn-img-wrap',
      menu: sideMenu(
        [
          ...wrapStyles.map(([style, caption, icon]) =>
            drawingItem(
              t[caption],
              (api) => {
                // A fresh object with nothing but the style put in, so the other properties of the
                // drawing are not handed over.
                const settings = new kwe_CImgProperty();
                settings.put_WrappingStyle(c_oKweWrapStyle2[style]);
                api.ImgApply(settings);
              },
              icon,
            ),
          ),
          divider,
          boundary,
        ],
        run,
      ),
    });
    const link = new MenuItem(named(t.textLink, 'link', 'btn-inserthyperlink'));
    const removeLink = new MenuItem(named(t.textRemoveLink, 'remove_Hyperlink'));
    const openAlternative = async (api: FrameApi): Promise<void> => {
      const module = await loadDialog(() => import('./AlternativeTextDialog.ts'));
      // Read after the dialog has loaded, so the texts belong to what is selected by then. If
      // loading failed or there is no controller, no dialog opens.
      const settings = api.getGraphicController()?.getDrawingProps();
      if (module && settings) new module.AlternativeTextDialog(settings, (changed) => api.ImgApply(changed)).show();
    };
    const cut = new MenuItem(named(t.textCut, 'cut', 'btn-cut'));
    const paste = new MenuItem(named(t.textPaste, 'paste', 'btn-paste'));
    const remove = new MenuItem(drawingItem(t.textDelete, (api) => api.getGraphicController()?.remove(), 'btn-delete'));
    super({
      items: [
        cut,
        named(t.textCopy, 'copy', 'btn-copy'),
        paste,
        divider,
        { caption: t.capArrange, iconCls: 'btn-img-frwd', menu: sideMenu(arrange.items, run) },
        wrapping,
        divider,
        link,
        removeLink,
        drawingItem(t.textAlternative, (api) => void openAlternative(api)),
        divider,
        remove,
      ],
    });
    this.#comingAndGoing = [cut, paste, remove];
    this.#arrange = arrange;
    this.#wrapping = wrapping;
    this.#boundary = boundary;
    this.#link = link;
    this.#removeLink = removeLink;
    // Serves the items of this menu itself; `sideMenu` has given the menus beside them a handler
    // of their own.
    this.on('item:click', (_menu: Menu, { value }: MenuItem) => {
      if (typeof value === 'function') run(value as DrawingCommand);
    });
    drawingActions.follow((action) => {
      const item = actionItem(action, run);
      this.#actions.push([action, item]);
      // New items go right below the wrapping item, so the one added last stands first: after A
      // and then B, B is above A.
      this.insertItem(this.items.indexOf(wrapping) + 1, item);
    });
  }

  /** Offers what can be done with what is selected. On a sheet that is one drawing, none comes or goes. */
  update(api: FrameApi, isWholeSheet = false): void {
    const controller = api.getGraphicController();
    this.#arrange.update(api);
    // Only null hides the item; any other value, undefined too, leaves it visible.
    this.#wrapping.setVisible(controller?.getDrawingProps().WrappingStyle !== null);
    this.#boundary.setDisabled(!api.kwe_canEditWrapOutline());
    this.#link.setVisible(controller?.hyperlinkCanAdd() ?? false);
    this.#removeLink.setVisible(Boolean(controller?.hyperlinkCheck()));
    // Copying stays possible there, as it neither adds nor removes a drawing.
    for (const item of this.#comingAndGoing) item.setDisabled(isWholeSheet);
    for (const [action, item] of this.#actions) updateItem(item, action, api);
  }
}
