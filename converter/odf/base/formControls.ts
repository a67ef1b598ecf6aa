import type { OdfElement } from './OdfElement.ts';
import type { OdfPackage } from './OdfPackage.ts';

const known = new WeakMap<OdfPackage, ReadonlyMap<string, OdfElement>>();

/** The controls of all forms, by the names with which drawings show them. */
export function controlsOf(pack: OdfPackage): ReadonlyMap<string, OdfElement> {
  const found = known.get(pack);
  if (found) return found;
  const controls = new Map<string, OdfElement>();
  const read = (node: OdfElement): void => {
    for (const child of node.children) {
      for (const id of [child.get('form:id'), child.get('xml:id')]) if (id !== undefined) controls.set(id, child);
      read(child);
    }
  };
  for (const forms of pack.content.descendants('office:forms')) read(forms);
  known.set(pack, controls);
  return controls;
}
