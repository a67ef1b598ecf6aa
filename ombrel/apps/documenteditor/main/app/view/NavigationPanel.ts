/*
 * Lists the headings of a document as a tree and turns what people do there into events for its
 * owner, which does the work on the document. The owner hands the headings to `fill`, which
 * rebuilds the store of the tree and carries the selection, the closed branches and the scroll
 * position over. A click on a heading asks to go to it. Two menus with the same items, one at the
 * button and one at the pointer, pass through `prepare` before they open, which sets the heading
 * that a later press on an item acts on.
 */
import { BaseView } from '../../../../common/main/lib/component/BaseView.ts';
import { Button } from '../../../../common/main/lib/component/Button.ts';
import { TreeView } from '../../../../common/main/lib/component/lists/TreeView.ts';
import { Menu, type MenuOptions } from '../../../../common/main/lib/component/menus/Menu.ts';
import type { MenuItem } from '../../../../common/main/lib/component/menus/MenuItem.ts';
import type { ItemRecord } from '../../../../common/main/lib/component/stores.ts';
import { element, html } from '../../../../common/main/lib/core/markup.ts';
import { texts } from '../../../../common/main/lib/util/Locale.ts';

const t = texts('DE.Views.NavigationPanel', {
  strNavigate: 'Headings',
  txtEmpty: 'There are no headings in the document. Text that gets a heading style appears here.',
  txtBeginning: 'Beginning of the document',
  txtEmptyItem: 'Empty heading',
  textClose: 'Close',
  tipCommands: 'What to do with the heading',
  mniPromote: 'One level up',
  mniDemote: 'One level down',
  mniBefore: 'New heading before',
  mniAfter: 'New heading after',
  mniSub: 'New subheading',
  mniSelect: 'Select heading with its text',
  mniExpand: 'Show all levels',
  mniCollapse: 'Show top headings only',
});

export type OutlineCommand = 'promote' | 'demote' | 'before' | 'after' | 'sub' | 'select';

/**
 * Levels count from 0, so this is the ninth. A heading on it can neither be moved down nor get a
 * subheading. In `fill` the same number also stands for "no closed branch above".
 */
const deepestLevel = 8;

/** The headings, as the engine tells them. */
export interface Outline {
  GetElementsCount(): number;
  GetLevel(index: number): number;
  GetText(index: number): string;
  /**
   * A null `Paragraph` marks the beginning of the document, which is listed but is not a heading.
   * The object itself is what `fill` recognises a heading by, since indexes shift when headings
   * come and go.
   */
  readonly Elements: readonly { Paragraph: object | null }[];
}

/** The headings of the document as a tree: "outline:select" (index) leads to one, "outline:command" (name, index) changes one. */
export class NavigationPanel extends BaseView {
  readonly tree: TreeView;
  /**
   * Asked anew each time a menu is prepared, so the answer may change while the panel is open.
   */
  canEdit = (): boolean => true;
  /** The heading that the commands are for. */
  private chosen: ItemRecord | undefined;

  constructor() {
    super({ alias: 'NavigationPanel' });
    this.setElement(
      element(html`<div class="navigation-panel">
        <div class="panel-header"><h2>${t.strNavigate}</h2><span class="navigation-buttons"></span></div>
        <div class="navigation-tree"></div>
      </div>`),
    );
    this.tree = new TreeView({
      el: this.find('.navigation-tree'),
      emptyText: t.txtEmpty,
      emptyItemText: t.txtEmptyItem,
      ariaLabel: t.strNavigate,
    });
    this.tree.on('item:click', (_view: unknown, _item: unknown, record: ItemRecord) =>
      this.fireEvent('outline:select', [record.get('index')]),
    );
    const parentEl = this.find('.navigation-buttons');
    // A menu that opens at the pointer has no place of its own to go back to.
    const [ofButton, atPointer] = [this.makeMenu({ menuAlign: 'tr-br' }), this.makeMenu()];
    ofButton.on('show:before', () => this.prepare(ofButton, this.tree.getSelectedRec()));
    this.tree.on('item:contextmenu', (_view: unknown, _item: unknown, record: ItemRecord, event: MouseEvent) => {
      // Keeps the browser's own menu away. `prepare` has to be called by hand here, because the
      // `show:before` handler belongs to the menu of the button.
      event.preventDefault();
      this.prepare(atPointer, record);
      atPointer.showAt(event.clientX, event.clientY);
    });
    new Button({
      parentEl,
      cls: 'btn-toolbar no-caret',
      iconCls: 'btn-more',
      hint: t.tipCommands,
      canFocused: true,
      menu: ofButton,
    });
    new Button({
      parentEl,
      cls: 'btn-toolbar',
      iconCls: 'btn-close',
      hint: t.textClose,
      canFocused: true,
    }).on('click', () => this.fireEvent('outline:close'));
  }

  private makeMenu(place: MenuOptions = {}): Menu {
    const menu = new Menu({
      ...place,
      items: [
        { caption: t.mniPromote, value: 'promote' },
        { caption: t.mniDemote, value: 'demote' },
        { caption: '--' },
        { caption: t.mniBefore, value: 'before' },
        { caption: t.mniAfter, value: 'after' },
        { caption: t.mniSub, value: 'sub' },
        { caption: '--' },
        { caption: t.mniSelect, value: 'select' },
        { caption: '--' },
        { caption: t.mniExpand, value: 'expand' },
        { caption: t.mniCollapse, value: 'collapse' },
      ],
    });
    // Showing and hiding levels concerns the tree alone and needs no heading. The other values
    // leave as a command with the index of the chosen heading, and without one nothing is fired.
    menu.on('item:click', (_menu: Menu, { value }: MenuItem) => {
      if (value === 'expand') this.tree.expandAll();
      else if (value === 'collapse') this.tree.collapseAll();
      else if (this.chosen) this.fireEvent('outline:command', [value, this.chosen.get('index')]);
    });
    return menu;
  }

  /** Offers what can be done with a heading. */
  private prepare(menu: Menu, record: ItemRecord | undefined): void {
    this.chosen = record;
    const level = Number(record?.get('level') ?? 0);
    const canChange = record !== undefined && this.canEdit();
    const isHeading = canChange && !record.get('isNotHeader');
    // The keys are the values of the menu items. An item whose value is absent here stays
    // disabled, so a new command needs an entry. Without a record just the two items for the whole
    // tree can be enabled; without the right to edit, selecting remains possible too.
    const isPossible: Record<string, boolean> = {
      promote: isHeading && level > 0,
      demote: isHeading && level < deepestLevel,
      before: canChange,
      after: canChange,
      sub: canChange && level < deepestLevel,
      select: record !== undefined,
      expand: this.tree.store.length > 0,
      collapse: this.tree.store.length > 0,
    };
    for (const item of menu.items) if (!item.isDivider) item.setDisabled(!isPossible[String(item.value)]);
  }

  /** Whoever works on the headings keeps the place in the list, and those closed that were. */
  fill(outline: Outline): void {
    const { tree } = this;
    const { scrollTop } = tree.innerEl;
    const current = tree.getSelectedRec()?.get('paragraph');
    // Has to be read before the reset, which replaces the records that know what is closed.
    const closed = tree.store.where({ hasSubItems: true, isExpanded: false }).map((record) => record.get('paragraph'));
    // The level of the closed heading that hides what follows. With levels 0, 1, 2, 0 and the
    // first heading closed, it becomes 0, so the next two are hidden; the last one, at 0 again, is
    // visible and sets it back to 8.
    let closedLevel = deepestLevel;
    const indexes = Array.from({ length: outline.GetElementsCount() }, (_, index) => index);
    tree.store.reset(
      indexes.map((index) => {
        const paragraph = outline.Elements[index]?.Paragraph;
        const isStart = paragraph === null;
        const level = outline.GetLevel(index);
        const hasSubItems = index + 1 < indexes.length && outline.GetLevel(index + 1) > level;
        const isExpanded = !closed.includes(paragraph);
        const isVisible = level <= closedLevel;
        // Hidden headings leave the level alone: a closed branch inside a closed one must not end
        // the hiding early.
        if (isVisible) closedLevel = hasSubItems && !isExpanded ? level : deepestLevel;
        const name = isStart ? t.txtBeginning : outline.GetText(index);
        return {
          index,
          name,
          level,
          isNotHeader: isStart,
          isEmptyItem: !name,
          paragraph,
          hasSubItems,
          isExpanded,
          isVisible,
          getTipFromName: true,
        };
      }),
    );
    // The beginning of the document is found again as well, as null equals null. A heading that is
    // gone leaves nothing selected.
    this.selectItem(indexes.find((index) => outline.Elements[index]?.Paragraph === current) ?? null);
    // Set last, so that neither the new records nor the selection decide where the list ends up.
    tree.innerEl.scrollTop = scrollTop;
  }

  selectItem(index: number | null): void {
    this.tree.selectRecord(index === null ? undefined : this.tree.store.at(index), true);
  }
}
