import type { TargetPackage } from '../../package/TargetPackage.ts';
import { addNewInformation } from '../../properties/newInformation.ts';
import type { OdfPackage } from './OdfPackage.ts';

export function takeInformation(pack: OdfPackage, into: TargetPackage): void {
  const meta = pack.meta?.child('office:meta');
  const text = (name: string): string | undefined => meta?.child(name)?.text;
  const time = (name: string): string | undefined => {
    const found = text(name)?.slice(0, 19);
    return found && /^\d{4}-\d\d-\d\dT[\d:]{8}$/.test(found) ? `${found}Z` : undefined;
  };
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
}
