/*
 * Turns a tree into the bytes of a part: it finds the prefixes in use, sets their declarations on
 * the root, which it changes, and only then writes.
 */
import { CMemory } from '#pravik/common/base/memory/CMemory.ts';
import { rootAttributes, spreadsheetNamespace, usedPrefixes } from './namespaces.ts';
import { writeElement, type XmlElement, xmlDeclaration } from './XmlElement.ts';

/** A part that holds one element, with the declarations of its namespaces. */
export function writePart(root: XmlElement): Uint8Array {
  const memory = new CMemory();
  memory.WriteXmlString(xmlDeclaration);
  const prefixes = usedPrefixes(root);
  // Names without a prefix need a default namespace.
  if (prefixes.has('')) root.set('xmlns', spreadsheetNamespace);
  for (const [attribute, value] of Object.entries(rootAttributes(prefixes))) root.set(attribute, value);
  writeElement(memory, root);
  return memory.GetData();
}
