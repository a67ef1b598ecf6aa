import { argument } from '../../common/builder/arguments.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';

/** How scripts call a drawing: by its name, or by its place among the others where several are called so. */
export type DrawingKey = string | number;

export const drawingKey = argument('string | number', (value) =>
  typeof value === 'string' || typeof value === 'number' ? value : undefined,
);

export function keyOfDrawing(drawing: CGraphicObjectBase, all: readonly CGraphicObjectBase[]): DrawingKey {
  const name = drawing.getObjectName();
  const isOnly = all.every((other) => other === drawing || other.getObjectName() !== name);
  return isOnly ? name : all.indexOf(drawing);
}

export const drawingsByKeys = (
  keys: readonly unknown[],
  all: readonly CGraphicObjectBase[],
): readonly CGraphicObjectBase[] =>
  all.filter((drawing, index) => keys.includes(index) || keys.includes(drawing.getObjectName()));
