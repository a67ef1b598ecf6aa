import { type CoreProps, dateNames, textNames } from '../properties/CCore.ts';
import type { DocumentInformation } from '../properties/DocumentInformation.ts';
import { dateOfText } from '../properties/dates.ts';
import type { DataPlace } from './findPlace.ts';

// What a document says about itself can be shown by controls, as if it were data of the document. These two ids stand for
// it in every file.

export const coreItemId = '{6C3C8BC8-F283-45AE-878A-BAB7291924A1}';
export const appItemId = '{6668398D-A668-4E3E-A5EB-62B293D839F1}';

const appNames = ['Company', 'Manager', 'HyperlinkBase', 'Template'] as const;

/** The property that a path such as `/ns1:coreProperties[1]/ns0:title[1]` names. */
const nameIn = (xpath: string): string => /^\/[^/]+\/(?:[^/:]+:)?([A-Za-z]+)(?:\[1\])?$/.exec(xpath.trim())?.[1] ?? '';

export function findInformation(information: DocumentInformation, itemId: string, xpath: string): DataPlace | null {
  const name = nameIn(xpath);
  const { Core, App } = information;
  if (itemId === coreItemId && (dateNames as readonly string[]).includes(name)) {
    const key = name as 'created';
    return {
      getText: () => Core[key]?.toISOString().replace('.000Z', 'Z') ?? '',
      setText: (text) => Core.setProps({ ...Core.props, [key]: dateOfText(text) }),
    };
  }
  if (itemId === coreItemId && (textNames as readonly string[]).includes(name)) {
    const key = name as keyof CoreProps & 'title';
    return { getText: () => Core[key] ?? '', setText: (text) => Core.setProps({ ...Core.props, [key]: text || null }) };
  }
  if (itemId !== appItemId || !(appNames as readonly string[]).includes(name)) return null;
  const key = name as (typeof appNames)[number];
  return {
    getText: () => App[key] ?? '',
    setText: (text) => {
      App[key] = text || undefined;
    },
  };
}
