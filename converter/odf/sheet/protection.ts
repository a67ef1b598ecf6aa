import { Base64 } from '#pravik/common/base/codecs/Base64.ts';
import { type XmlElement, xml } from '../../xml/XmlElement.ts';
import type { OdfElement } from '../base/OdfElement.ts';

const sha1 = 'http://www.w3.org/2000/09/xmldsig#sha1';
const shortHash = /legacy-hash-excel$/;

interface PasswordNames {
  readonly password: string;
  readonly algorithm: string;
  readonly hash: string;
  readonly salt: string;
  readonly rounds: string;
}
const ofSheet: PasswordNames = {
  ...{ password: 'password', algorithm: 'algorithmName', hash: 'hashValue', salt: 'saltValue', rounds: 'spinCount' },
};
const ofWorkbook: PasswordNames = {
  ...{ password: 'workbookPassword', algorithm: 'workbookAlgorithmName', hash: 'workbookHashValue' },
  ...{ salt: 'workbookSaltValue', rounds: 'workbookSpinCount' },
};

/**
 * What is kept of a password. One hash is made of the same letters in both formats, there without salt and rounds, and the
 * short one of older programs is the same, too. Others take the letters in another form, and would let nobody in.
 */
function passwordOf(
  owner: OdfElement,
  names: PasswordNames,
  log: (line: string) => void,
): Record<string, string | number> {
  const key = owner.get('table:protection-key');
  if (!key) return {};
  const kind = owner.get('table:protection-key-digest-algorithm') ?? sha1;
  const isTwice = owner.get('table:protection-key-digest-algorithm-2') !== undefined;
  if (kind === sha1 && !isTwice)
    return { [names.algorithm]: 'SHA-1', [names.hash]: key, [names.salt]: '', [names.rounds]: 0 };
  const bytes = Base64.decode(key);
  if (shortHash.test(kind) && bytes.length === 2)
    return { [names.password]: Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0').toUpperCase()).join('') };
  log('the password of a protected sheet is lost');
  return {};
}

/** What people may do all the same; where files say nothing of it, they may select cells. */
const permissions = [
  ['insert-columns', 'insertColumns'],
  ['insert-rows', 'insertRows'],
  ['delete-columns', 'deleteColumns'],
  ['delete-rows', 'deleteRows'],
  ['use-autofilter', 'autoFilter'],
  ['use-pivot', 'pivotTables'],
] as const;

/** How a sheet is protected; nothing for one that is not. */
export function sheetProtection(table: OdfElement, log: (line: string) => void): XmlElement | undefined {
  if (table.get('table:protected') !== 'true') return undefined;
  const given = table.child('loext:table-protection') ?? table.child('table:table-protection');
  const may = (name: string): boolean =>
    given?.attributes.some((one, at) => one.endsWith(`:${name}`) && given.attributes[at + 1] === 'true') ?? false;
  const isUnselectable = (name: string): 1 | undefined => (given && !may(name) ? 1 : undefined);
  return xml('sheetProtection', {
    ...passwordOf(table, ofSheet, log),
    ...{ sheet: 1, objects: 1, scenarios: 1 },
    selectLockedCells: isUnselectable('select-protected-cells'),
    selectUnlockedCells: isUnselectable('select-unprotected-cells'),
    ...Object.fromEntries(permissions.flatMap(([name, own]) => (may(name) ? [[own, 0]] : []))),
  });
}

/** Whether people may add, move and remove sheets. */
export const workbookProtection = (body: OdfElement, log: (line: string) => void): XmlElement | undefined =>
  body.get('table:structure-protected') === 'true'
    ? xml('workbookProtection', { ...passwordOf(body, ofWorkbook, log), lockStructure: 1 })
    : undefined;
