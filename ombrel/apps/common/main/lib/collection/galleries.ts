import type { Application } from '../core/Application.ts';
import { Collection } from '../core/Collection.ts';
import { Common } from '../core/namespaces.ts';
import {
  EquationGroup,
  EquationModel,
  type GroupAttributes,
  type PictureAttributes,
  ShapeGroup,
  ShapeModel,
  TextArtModel,
} from '../model/galleries.ts';

declare module '../core/namespaces.ts' {
  interface CommonCollections {
    TextArt: typeof TextArt;
  }
}

/** The looks of decorative text, which the menu for new texts and the panel of their settings share. */
export class TextArt extends Collection<PictureAttributes, TextArtModel> {
  constructor(items: readonly Partial<PictureAttributes>[] = []) {
    super(items, { model: TextArtModel });
  }
}
Common.Collections.TextArt = TextArt;

/** The shapes of one group. */
export class ShapeStore extends Collection<PictureAttributes, ShapeModel> {
  constructor(items: readonly Partial<PictureAttributes>[] = []) {
    super(items, { model: ShapeModel });
  }
}

/** The groups of a gallery. */
export class ShapeGroups extends Collection<GroupAttributes, ShapeGroup> {
  constructor(items: readonly Partial<GroupAttributes>[] = []) {
    super(items, { model: ShapeGroup });
  }
}
export class EquationGroups extends Collection<GroupAttributes, EquationGroup> {
  constructor(items: readonly Partial<GroupAttributes>[] = []) {
    super(items, { model: EquationGroup });
  }
}

/** Every editor has these in its own namespace. */
export function addGalleries({ Models, Collections }: Application): void {
  Object.assign(Models, { ShapeModel, ShapeGroup, EquationModel, EquationGroup });
  Object.assign(Collections, { ShapeGroups, EquationGroups });
}
