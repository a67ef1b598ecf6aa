import { encodeBase64 } from '#pravik/common/base/codecs/Base64.ts';
import { findPlaces, parsePath, prefixesOf } from '#pravik/common/customxml/findPlace.ts';
import { isSameItem, readStoredData } from '#pravik/common/customxml/packageData.ts';
import { XmlTree } from '#pravik/common/customxml/XmlTree.ts';
import type { TargetPackage } from '../package/TargetPackage.ts';
import type { XmlElement } from '../xml/XmlElement.ts';

// Data can hold formatted text: a whole small document, all of whose parts stand in one text.

const packageNamespace = 'http://schemas.microsoft.com/office/2006/xmlPackage';

/** The document in one text. */
export function flatDocument(file: TargetPackage): string {
  const parts = file.listParts().map(({ name, bytes, contentType }) => {
    const isXml = /\.(xml|rels)$/.test(name);
    const text = isXml ? new TextDecoder().decode(bytes).replace(/^<\?xml[^>]*>\s*/, '') : encodeBase64(bytes);
    const content = isXml ? `<pkg:xmlData>${text}</pkg:xmlData>` : `<pkg:binaryData>${text}</pkg:binaryData>`;
    return `<pkg:part pkg:name="${name}" pkg:contentType="${contentType}">${content}</pkg:part>`;
  });
  return `<?xml version="1.0" standalone="yes"?><pkg:package xmlns:pkg="${packageNamespace}">${parts.join('')}</pkg:package>`;
}

/** The part of data that a control shows, with a text in its place there; null where nothing like it is there. */
export function withDataOf(
  binding: XmlElement,
  parts: Uint8Array,
  text: string,
): { readonly name: string; readonly text: string } | null {
  const found = readStoredData(parts).find(({ itemId }) => isSameItem(itemId, binding.get('w:storeItemID') ?? ''));
  const tree = found && XmlTree.parse(found.text);
  const prefixes = prefixesOf(binding.get('w:prefixMappings'));
  const steps = tree && parsePath(binding.get('w:xpath') ?? '', (prefix) => prefixes.get(prefix));
  const [place] = steps ? findPlaces(tree.root, steps) : [];
  if (!found || !tree || !place) return null;
  place.setText(text);
  return { name: found.name, text: tree.toString() };
}
