import { Types } from '#pravik/common/xml/package/partTypes.ts';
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
}

const names: Readonly<Record<keyof Information, string>> = {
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

export function addNewInformation(file: TargetPackage, information: Information): void {
  const parts = Object.entries(names).flatMap(([key, name]) => {
    const value = information[key as keyof Information]?.trim();
    return value ? xml(name, name.startsWith('dcterms') ? { 'xsi:type': 'dcterms:W3CDTF' } : {}, value) : [];
  });
  if (parts.length === 0) return;
  const { filename, contentType, relationType } = Types.coreFileProperties;
  file.addXml(filename, contentType, xml('cp:coreProperties', {}, parts));
  file.linksOf('/').relate(relationType, filename);
}
