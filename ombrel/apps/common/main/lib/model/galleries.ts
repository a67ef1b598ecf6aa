import { getId } from '../component/BaseView.ts';
import { Model } from '../core/Model.ts';

// What the galleries of new things offer. The names are those that pages and plug-ins find in the editor's namespace.

export interface PictureAttributes {
  id: string;
  /** The address of its picture. */
  imageUrl: string | null;
  /** What the editor's engine knows it by. */
  data: unknown;
  tip?: string;
  allowSelected?: boolean;
  selected?: boolean;
}

/** A look of decorative text; `data` is its number. */
export class TextArtModel extends Model<PictureAttributes> {
  override defaults(): Partial<PictureAttributes> {
    return { id: getId(), imageUrl: null, data: null };
  }
}

/** A shape; `data` holds the name of its outline as `shapeType`. */
export class ShapeModel extends TextArtModel {}

export interface EquationAttributes {
  id: string;
  data: unknown;
  /** The size of its picture, and its place in a larger one. */
  width: number;
  height: number;
  posX: number;
  posY: number;
}

/** An equation to begin with; `data` is the number of the template. */
export class EquationModel extends Model<EquationAttributes> {
  override defaults(): Partial<EquationAttributes> {
    return { id: getId(), data: null, width: 0, height: 0, posX: 0, posY: 0 };
  }
}

export interface GroupAttributes {
  id: string;
  groupName: string | null;
  groupId: string | null;
  groupStore: Iterable<{ attributes: object }> | null;
  /** The size of its gallery, in pixels. */
  groupWidth?: number;
  groupHeight?: number;
}

export class ShapeGroup extends Model<GroupAttributes> {
  override defaults(): Partial<GroupAttributes> {
    return { id: getId(), groupName: null, groupId: null, groupStore: null };
  }
}
export class EquationGroup extends ShapeGroup {}
