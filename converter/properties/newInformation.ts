/*
 * Writes the property parts of a package from plain values instead of a binary. One set of
 * information is spread over the core and extended parts, while properties under people's own
 * names go to the custom part. A part that would have no elements is neither added nor related to
 * the package root.
 */
import { type PartType, Types } from '#pravik/common/xml/package/partTypes.ts';
import type { TargetPackage } from '../package/TargetPackage.ts';
import { xml } from '../xml/XmlElement.ts';

/** What a file of another kind says about itself. Times are those of the standard. */
export interface Information {
  title?: string | undefined;
  subject?: string | undefined;
  creator?: string | undefined;
  keywords?: string | undefined;
  description?: string | undefined;
  category?: string | undefined;
  lastModifiedBy?: string | undefined;
  created?: string | undefined;
  modified?: string | undefined;
  company?: string | undefined;
  manager?: string | undefined;
}

/**
 * The keys of `names` choose the values and their order sets the order of the elements, so a new
 * field of `Information` is written only once a table here names it.
 */
type Part = readonly [type: PartType, root: string, names: Readonly<Partial<Record<keyof Information, string>>>];

const core: Part[2] = {
  title: 'dc:title',
  subject: 'dc:subject',
  creator: 'dc:creator',
  keywords: 'cp:keywords',
  description: 'dc:description',
  category: 'cp:category',
  lastModifiedBy: 'cp:lastModifiedBy',
  created: 'dcterms:created',
  modified: 'dcterms:modified',
};
const parts: readonly Part[] = [
  [Types.coreFileProperties, 'cp:coreProperties', core],
  [Types.extendedFileProperties, 'ep:Properties', { manager: 'ep:Manager', company: 'ep:Company' }],
];

export function addNewInformation(file: TargetPackage, information: Information): void {
  for (const [{ filename, contentType, relationType }, root, names] of parts) {
    const elements = Object.entries(names).flatMap(([key, name]) => {
      const value = information[key as keyof Information]?.trim();
      // Text of spaces alone is empty after trimming, and `flatMap` drops the empty array. Times
      // get their type attribute by the prefix of the element name, but their text isn't
      // converted.
      return value ? xml(name, name.startsWith('dcterms') ? { 'xsi:type': 'dcterms:W3CDTF' } : {}, value) : [];
    });
    if (elements.length === 0) continue;
    file.addXml(filename, contentType, xml(root, {}, elements));
    file.linksOf('/').relate(relationType, filename);
  }
}

/** What people say about a file under names of their own. */
export interface OwnProperty {
  readonly name: string;
  readonly type: 'lpwstr' | 'i4' | 'r8' | 'bool' | 'filetime';
  /**
   * Written as it stands inside the element named by `type`, so it must already have that type's
   * form: `i4` with `42` gives `vt:i4` holding 42.
   */
  readonly value: string;
}

/** The properties of all programs have this number. */
const ownFormat = '{D5CDD505-2E9C-101B-9397-08002B2CF9AE}';

export function addOwnProperties(file: TargetPackage, properties: readonly OwnProperty[]): void {
  const named = properties.filter(({ name, value }) => name && value);
  if (named.length === 0) return;
  const { filename, contentType, relationType } = Types.customFileProperties;
  // Numbers start at 2, as 0 and 1 are reserved in property sets. Filtering comes first, so they
  // have no gaps: if the second of three properties is empty, the others get 2 and 3.
  const elements = named.map(({ name, type, value }, index) =>
    xml('cup:property', { fmtid: ownFormat, pid: index + 2, name }, xml(`vt:${type}`, {}, value)),
  );
  file.addXml(filename, contentType, xml('cup:Properties', {}, elements));
  file.linksOf('/').relate(relationType, filename);
}
