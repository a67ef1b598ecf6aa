import type { TargetPackage } from '../../package/TargetPackage.ts';
import { addNewInformation, addOwnProperties } from '../../properties/newInformation.ts';
import type { OdfPackage } from './OdfPackage.ts';

export function takeInformation(pack: OdfPackage, into: TargetPackage): void {
  const meta = pack.meta?.child('office:meta');
  const text = (name: string): string | undefined => meta?.child(name)?.text;
  const time = (name: string): string | undefined => {
    const found = text(name)?.slice(0, 19);
    return found && /^\d{4}-\d\d-\d\dT[\d:]{8}$/.test(found) ? `${found}Z` : undefined;
  };
  const own = (meta?.all('meta:user-defined') ?? []).map((node) => {
    const value = node.text;
    const name = node.get('meta:name') ?? '';
    const kind = node.get('meta:value-type');
    const time = /^(\d{4}-\d\d-\d\d)(T\d\d:\d\d:\d\d)?/.exec(value);
    if (kind === 'float' && value.trim() && !Number.isNaN(Number(value))) return { name, type: 'r8', value } as const;
    if (kind === 'boolean' && /^(true|false)$/.test(value)) return { name, type: 'bool', value } as const;
    if (kind === 'date' && time)
      return { name, type: 'filetime', value: `${time[1]}${time[2] ?? 'T00:00:00'}Z` } as const;
    return { name, type: 'lpwstr', value } as const;
  });
  addNewInformation(into, {
    title: text('dc:title'),
    subject: text('dc:subject'),
    creator: text('meta:initial-creator') ?? text('dc:creator'),
    keywords: meta
      ?.all('meta:keyword')
      .map((keyword) => keyword.text)
      .join(', '),
    description: text('dc:description'),
    lastModifiedBy: text('dc:creator'),
    created: time('meta:creation-date'),
    modified: time('dc:date'),
  });
  addOwnProperties(into, own);
}
