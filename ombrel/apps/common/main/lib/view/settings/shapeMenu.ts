import { KweFormat } from '#pravik/common/base/namespaces.ts';
import { ExecuteNoHistory } from '#pravik/common/history/ExecuteNoHistory.ts';
import { outlineOf } from '#pravik/common/shapes/geometry/outlineOf.ts';
import { DataViewShape, type ShapeGroupRecord } from '../../component/DataViewShape.ts';
import { Menu } from '../../component/Menu.ts';
import { DataViewStore, type ItemRecord } from '../../component/stores.ts';
import { Model } from '../../core/Model.ts';
import { html, type Markup } from '../../core/markup.ts';
import { getShapeGroups } from '../../util/shapeData.ts';
import { getLineGroup, lineOutlines } from '../drawing/lineShapes.ts';

const size = 24;
const margin = 3;

/** The engine has the outlines: the page begins without them. */
function drawShape(preset: string): Markup {
  const inner = size - 2 * margin;
  const outline =
    lineOutlines[preset] ??
    ExecuteNoHistory(() => outlineOf(KweFormat.CreateGeometry(preset), inner, inner), undefined, []);
  return html`<svg width="${size}" height="${size}" viewBox="${-margin} ${-margin} ${size} ${size}" aria-hidden="true"><path d="${outline}" fill="none" stroke="currentColor"/></svg>`;
}

/** A gallery of shapes, and where something new is drawn of lines. They are drawn when it is first opened. */
export function makeShapeMenu(onChosen: (preset: string) => void, hasLines = false): Menu {
  const menu = new Menu({ items: [{ template: () => html`<div class="menu-picker shape-picker"></div>` }] });
  let picker: DataViewShape | null = null;
  menu.on('show:before', () => {
    if (picker) return;
    menu.makeItems();
    const groups = [...(hasLines ? [getLineGroup()] : []), ...getShapeGroups()].map(({ name, shapes }) => {
      const items = shapes.map(({ preset, name: tip }) => ({ data: { shapeType: preset }, tip }));
      return new Model({ groupName: name, groupStore: new DataViewStore(items) }) as ShapeGroupRecord;
    });
    picker = new DataViewShape({
      el: menu.menuRoot.querySelector<HTMLElement>('.menu-picker')!,
      parentMenu: menu,
      groups,
      itemTemplate: ({ data }) => drawShape(String((data as { shapeType: unknown }).shapeType)),
    });
    picker.on('item:click', (_view: unknown, _item: unknown, record: ItemRecord) =>
      onChosen(String((record.get('data') as { shapeType: unknown }).shapeType)),
    );
  });
  return menu;
}
