import { namespaces } from './namespaces.ts';
import { XmlTreeReader } from './XmlTreeReader.ts';

const rootStart = /<[^\s<>/?!][^\s<>/]*/;
const noMeaning = /\sxmlns:[^\s=]+\s*=\s*(?:""|'')/g;

/** The prefixes before names, and a few that only look like it. */
function prefixesIn(xml: string): Set<string> {
  const found = new Set<string>();
  for (const [, prefix] of xml.matchAll(/[<\s]([^\s<>/="':&;]+):[^\s<>/="':]/g)) found.add(prefix!);
  for (const [, list] of xml.matchAll(/:Ignorable\s*=\s*["']([^"']*)/g))
    for (const prefix of list!.split(/\s+/)) if (prefix) found.add(prefix);
  return found;
}

/** A part that nobody reads, with a meaning for each of its prefixes: without one, no other program opens it. */
export function declarePrefixes(xml: string): string {
  const given = xml.replace(noMeaning, '');
  const root = /<[^\s<>/?!][^>]*>/.exec(given)?.[0] ?? '';
  const declared = new Set(Array.from(root.matchAll(/\sxmlns:([^\s=]+)/g), ([, prefix]) => prefix));
  const open = [...prefixesIn(given)].filter((prefix) => !/^xml(ns)?$/.test(prefix) && !declared.has(prefix));
  if (open.length === 0) return given;
  // Elements within can say it for themselves.
  const reader = new XmlTreeReader(given, false);
  reader.readRoot();
  const missing = Array.from(
    reader.undeclared,
    (prefix) => ` xmlns:${prefix}="${namespaces[prefix] ?? `urn:undeclared:${prefix}`}"`,
  );
  return given.replace(rootStart, (start) => start + missing.join(''));
}
