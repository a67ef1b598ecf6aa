import { methodsOf } from '#pravik/common/base/methods.ts';
import { type ShapeGroups, ShapeStore, type TextArt } from '../../../lib/collection/galleries.ts';
import { getShapeGroups } from '../../../lib/util/shapeData.ts';
import { strings } from '../../../lib/util/strings.ts';
import { getLineGroup } from '../../../lib/view/drawing/lineShapes.ts';
import type { Main } from '../Main.ts';
import { mainTexts as t } from './texts.ts';

/** A long group stands in more columns. The sizes are pixels. */
const longGroup = 18;
const cell = { width: 30, height: 35 };
const groupBorder = 3;
/** The menus hear of new shapes when the page has time for them. */
const menuDelay = 50;

/** The shapes that people can draw, in their groups. */
export const drawnShapes = () => [getLineGroup(), ...getShapeGroups()];

/** Fills the galleries that menus and panels share. */
export const mainGalleries = methodsOf<Main>()({
  /** Takes the shapes of the engine. The names of its groups only say how many there are: people read those of their language. */
  fillAutoShapes(groupNames: readonly string[], shapes: readonly (readonly { Type: string }[])[]): void {
    if (!groupNames.length || groupNames.length !== shapes.length) return;
    const known = drawnShapes();
    const nameOf = new Map(known.flatMap((group) => group.shapes.map(({ preset, name }) => [preset, name])));
    const application = this.getApplication();
    application.getCollection<ShapeGroups>('ShapeGroups').reset(
      shapes.map((group, index) => {
        const columns = group.length > longGroup ? 7 : 6;
        return {
          groupName: known[index]?.name ?? groupNames[index]!,
          groupStore: new ShapeStore(
            group.map(({ Type: shapeType }, place) => ({
              data: { shapeType },
              tip: nameOf.get(shapeType) ?? strings.format(t.textShape, place + 1),
              allowSelected: true,
              selected: false,
            })),
          ),
          groupWidth: cell.width * columns,
          groupHeight: cell.height * Math.ceil(group.length / columns) + groupBorder,
        };
      }),
    );
    setTimeout(() => application.getController('NewDrawings')?.onApiAutoShapes(), menuDelay);
    const found = shapes.flat().flatMap(({ Type }) => (nameOf.has(Type) ? [[Type, nameOf.get(Type)!]] : []));
    this.api?.kwe_setShapeNames(Object.fromEntries(found));
  },

  /** Takes pictures of the looks of decorative text; without any, those that are there get new colours. */
  fillTextArt(shapes?: readonly string[]): void {
    const collection = this.getApplication().getCollection<TextArt>('Common.Collections.TextArt');
    const pictures = shapes ?? (collection.length ? this.api?.kwe_getTextArtPreviews() : undefined);
    if (!pictures?.length) return;
    collection.reset(pictures.map((imageUrl, data) => ({ imageUrl, data, allowSelected: true, selected: false })));
  },
});
