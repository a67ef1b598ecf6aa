import { BaseView } from '../../../../common/main/lib/component/BaseView.ts';
import { Button } from '../../../../common/main/lib/component/Button.ts';
import { TreeView } from '../../../../common/main/lib/component/lists/TreeView.ts';
import type { ItemRecord } from '../../../../common/main/lib/component/stores.ts';
import { element, html } from '../../../../common/main/lib/core/markup.ts';
import { texts } from '../../../../common/main/lib/util/Locale.ts';

const t = texts('DE.Views.NavigationPanel', {
  strNavigate: 'Headings',
  txtEmpty: 'There are no headings in the document. Text that gets a heading style appears here.',
  txtBeginning: 'Beginning of the document',
  txtEmptyItem: 'Empty heading',
  textClose: 'Close',
});

/** The headings, as the engine tells them. */
export interface Outline {
  GetElementsCount(): number;
  GetLevel(index: number): number;
  GetText(index: number): string;
  readonly Elements: readonly { Paragraph: object | null }[];
}

/** The headings of the document as a tree: "outline:select" (index) leads to one. */
export class NavigationPanel extends BaseView {
  readonly tree: TreeView;

  constructor() {
    super({ alias: 'NavigationPanel' });
    this.setElement(
      element(html`<div class="navigation-panel">
        <div class="panel-header"><h2>${t.strNavigate}</h2><span class="navigation-close"></span></div>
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
    new Button({
      parentEl: this.find('.navigation-close'),
      cls: 'btn-toolbar',
      iconCls: 'btn-close',
      hint: t.textClose,
      canFocused: true,
    }).on('click', () => this.fireEvent('outline:close'));
  }

  fill(outline: Outline): void {
    const indexes = Array.from({ length: outline.GetElementsCount() }, (_, index) => index);
    this.tree.store.reset(
      indexes.map((index) => {
        const isStart = outline.Elements[index]?.Paragraph === null;
        const level = outline.GetLevel(index);
        const name = isStart ? t.txtBeginning : outline.GetText(index);
        return {
          index,
          name,
          level,
          isNotHeader: isStart,
          isEmptyItem: !name,
          hasSubItems: index + 1 < indexes.length && outline.GetLevel(index + 1) > level,
          isExpanded: true,
        };
      }),
    );
  }

  selectItem(index: number | null): void {
    this.tree.selectRecord(index === null ? undefined : this.tree.store.at(index), true);
  }
}
