/*
 * Builds a menu that shows shapes in groups and draws each picture late. Before the menu is shown,
 * the picker is made if there is none, with items that hold an empty path and carry their preset
 * in `data-unseen`. `SeenPictures` later hands over such elements, and `drawShape` reads the
 * preset back and fills the path in. A click on an item passes its preset to the callback.
 */
import { KweFormat } from '#pravik/common/base/namespaces.ts';
import { ExecuteNoHistory } from '#pravik/common/history/ExecuteNoHistory.ts';
import { outlineOf } from '#pravik/common/shapes/geometry/outlineOf.ts';
import { DataViewShape, type ShapeGroupRecord } from '../../component/lists/DataViewShape.ts';
import { Menu } from '../../component/menus/Menu.ts';
import { SeenPictures } from '../../component/seenPictures.ts';
import { DataViewStore, type ItemRecord } from '../../component/stores.ts';
import { Model } from '../../core/Model.ts';
import { html, type Markup } from '../../core/markup.ts';
import { getShapeGroups } from '../../util/shapeData.ts';
import { lineOutlines } from '../drawing/lineShapes.ts';

const size = 24;
const margin = 3;
/** Taller galleries scroll. */
export const galleryHeight = 420;

const emptyPicture = (preset: string): Markup =>
  html`<svg data-unseen="${preset}" width="${size}" height="${size}" viewBox="${-margin} ${-margin} ${size} ${size}" aria-hidden="true"><path fill="none" stroke="currentColor"/></svg>`;

/** The engine has the outlines: the page begins without them. */
function drawShape(picture: Element, preset: string): void {
  // 24 less a margin of 3 on both sides leaves 18. The view box begins at -3, so an outline from 0
  // to 18 sits in the middle and its stroke has room.
  const inner = size - 2 * margin;
  // Presets with an outline of their own in `lineOutlines` need no geometry. For the others one is
  // made just to read its outline, which is no step that people could undo.
  const outline =
    lineOutlines[preset] ??
    ExecuteNoHistory(() => outlineOf(KweFormat.CreateGeometry(preset), inner, inner), undefined, []);
  picture.firstElementChild!.setAttribute('d', outline);
}

const usualGroups = (): ShapeGroupRecord[] =>
  getShapeGroups().map(({ name, shapes }) => {
    // `shapeType` is what the item template and the click handler read back from the record.
    const items = shapes.map(({ preset, name: tip }) => ({ data: { shapeType: preset }, tip }));
    return new Model({ groupName: name, groupStore: new DataViewStore(items) }) as ShapeGroupRecord;
  });

/** A gallery of shapes, made when it is first opened. `forget` lets it be made anew of other groups. */
export class ShapeMenu extends Menu {
  #picker: DataViewShape | null = null;

  constructor(
    onChosen: (preset: string, event: Event) => void,
    getGroups: () => Iterable<ShapeGroupRecord> = usualGroups,
  ) {
    super({ items: [{ template: () => html`<div class="menu-picker shape-picker"></div>` }] });
    let pictures: SeenPictures | null = null;
    this.on('show:before', () => {
      // The picker outlives the closing of the menu, so `getGroups` is not asked again until
      // `forget` has run.
      if (this.#picker) return;
      this.makeItems();
      const el = this.menuRoot.querySelector<HTMLElement>('.menu-picker')!;
      this.#picker = new DataViewShape({
        el,
        parentMenu: this,
        restoreHeight: galleryHeight,
        groups: getGroups(),
        itemTemplate: ({ data }) => emptyPicture(String((data as { shapeType: unknown }).shapeType)),
      });
      this.#picker.on('item:click', (_view: unknown, _item: unknown, record: ItemRecord, event: Event) =>
        onChosen(String((record.get('data') as { shapeType: unknown }).shapeType), event),
      );
      // This listener is set before `pictures` exists, hence the `?.`.
      this.#picker.on('recents:new', () => pictures?.follow());
      pictures ??= new SeenPictures(el, (places) => {
        for (const place of places) drawShape(place, place.dataset['unseen']!);
      });
    });
    this.on('show:after', () => pictures?.follow());
  }

  /**
   * Clearing the field is what makes the next opening build a picker; otherwise the early return
   * there would keep the old groups.
   */
  forget(): void {
    this.#picker?.stopListening();
    this.#picker = null;
  }
}
