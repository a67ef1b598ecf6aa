import { CMemory } from '#pravik/common/base/memory/CMemory.ts';
import { usedPrefixes } from './namespaces.ts';
import { writeElement, type XmlElement } from './XmlElement.ts';

/** So many children stand in a tree; one of a hundred thousand takes longer to keep than to write. */
const most = 50;

/** To be called while a long element grows: writes what it has, but for the last children, which may still change. */
export function writeEarly(element: XmlElement, changing = 1): void {
  if (element.children.length < most + changing) return;
  element.written ??= { parts: [], prefixes: new Set() };
  const { parts, prefixes } = element.written;
  const out = new CMemory();
  for (const child of element.children.splice(0, element.children.length - changing)) {
    usedPrefixes(child, prefixes);
    writeElement(out, child);
  }
  parts.push(out.GetData());
}
