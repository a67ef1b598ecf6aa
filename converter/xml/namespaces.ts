/*
 * Translates between namespace URIs and prefixes in both directions and works out what a root
 * element has to declare. Many URIs may lead to one prefix, but each prefix leads back to a single
 * URI, so what was read under a strict or older URI is declared under the usual one. For writing,
 * usedPrefixes collects the prefixes of a tree, and rootAttributes turns such a collection into
 * attributes. The lookup by URI is filled once, when the module loads.
 */
import type { XmlElement } from './XmlElement.ts';

/**
 * These beginnings end with a slash, so a path is appended without one.
 */
const office = 'http://schemas.openxmlformats.org/';
const strict = 'http://purl.oclc.org/ooxml/';
const microsoft = 'http://schemas.microsoft.com/office/';

/** The namespaces of office parts by the prefixes that are usual for them. */
export const namespaces: Readonly<Record<string, string>> = {
  w: `${office}wordprocessingml/2006/main`,
  r: `${office}officeDocument/2006/relationships`,
  m: `${office}officeDocument/2006/math`,
  a: `${office}drawingml/2006/main`,
  pic: `${office}drawingml/2006/picture`,
  c: `${office}drawingml/2006/chart`,
  dgm: `${office}drawingml/2006/diagram`,
  lc: `${office}drawingml/2006/lockedCanvas`,
  wp: `${office}drawingml/2006/wordprocessingDrawing`,
  xdr: `${office}drawingml/2006/spreadsheetDrawing`,
  p: `${office}presentationml/2006/main`,
  p14: `${microsoft}powerpoint/2010/main`,
  p15: `${microsoft}powerpoint/2012/main`,
  p159: `${microsoft}powerpoint/2015/09/main`,
  mc: `${office}markup-compatibility/2006`,
  v: 'urn:schemas-microsoft-com:vml',
  o: 'urn:schemas-microsoft-com:office:office',
  w10: 'urn:schemas-microsoft-com:office:word',
  wps: `${microsoft}word/2010/wordprocessingShape`,
  wpg: `${microsoft}word/2010/wordprocessingGroup`,
  wpc: `${microsoft}word/2010/wordprocessingCanvas`,
  wpi: `${microsoft}word/2010/wordprocessingInk`,
  wp14: `${microsoft}word/2010/wordprocessingDrawing`,
  w14: `${microsoft}word/2010/wordml`,
  w15: `${microsoft}word/2012/wordml`,
  w16cid: `${microsoft}word/2016/wordml/cid`,
  w16cex: `${microsoft}word/2018/wordml/cex`,
  w16se: `${microsoft}word/2015/wordml/symex`,
  a14: `${microsoft}drawing/2010/main`,
  a15: `${microsoft}drawing/2012/main`,
  a16: `${microsoft}drawing/2014/main`,
  asvg: `${microsoft}drawing/2016/SVG/main`,
  c15: `${microsoft}drawing/2012/chart`,
  cs: `${microsoft}drawing/2012/chartStyle`,
  cdr: `${office}drawingml/2006/chartDrawing`,
  cx: `${microsoft}drawing/2014/chartex`,
  cx1: `${microsoft}drawing/2015/9/8/chartex`,
  cx2: `${microsoft}drawing/2015/10/21/chartex`,
  cx4: `${microsoft}drawing/2016/5/10/chartex`,
  dsp: `${microsoft}drawing/2008/diagram`,
  thm15: `${microsoft}thememl/2012/main`,
  x14: `${microsoft}spreadsheetml/2009/9/main`,
  x14ac: `${microsoft}spreadsheetml/2009/9/ac`,
  x15: `${microsoft}spreadsheetml/2010/11/main`,
  x15ac: `${microsoft}spreadsheetml/2010/11/ac`,
  x16r2: `${microsoft}spreadsheetml/2015/02/main`,
  xr: `${microsoft}spreadsheetml/2014/revision`,
  xr2: `${microsoft}spreadsheetml/2015/revision2`,
  xr3: `${microsoft}spreadsheetml/2016/revision3`,
  xr6: `${microsoft}spreadsheetml/2016/revision6`,
  xr10: `${microsoft}spreadsheetml/2016/revision10`,
  xda: `${microsoft}spreadsheetml/2017/dynamicarray`,
  xlrd: `${microsoft}spreadsheetml/2017/richdata`,
  xlrd2: `${microsoft}spreadsheetml/2017/richdata2`,
  tc: `${microsoft}spreadsheetml/2018/threadedcomments`,
  xnsv: `${microsoft}spreadsheetml/2019/namedsheetviews`,
  xm: `${microsoft}excel/2006/main`,
  x: 'urn:schemas-microsoft-com:office:excel',
  /** Workbooks of plain XML. */
  ss: 'urn:schemas-microsoft-com:office:spreadsheet',
  /** Controls of other programs. */
  ax: `${microsoft}2006/activeX`,
  cp: 'http://schemas.openxmlformats.org/package/2006/metadata/core-properties',
  dc: 'http://purl.org/dc/elements/1.1/',
  dcterms: 'http://purl.org/dc/terms/',
  xsi: 'http://www.w3.org/2001/XMLSchema-instance',
  ep: `${office}officeDocument/2006/extended-properties`,
  cup: `${office}officeDocument/2006/custom-properties`,
  vt: `${office}officeDocument/2006/docPropsVTypes`,
  /** What this editor alone knows. */
  pv: 'urn:pravik:spreadsheet',
  pf: 'urn:pravik:forms',
  pd: 'urn:pravik:diagrams',
  sle: `${microsoft}drawing/2010/slicer`,
  sle15: `${microsoft}drawing/2012/slicer`,
  tsle: `${microsoft}drawing/2012/timeslicer`,
  xml: 'http://www.w3.org/XML/1998/namespace',
};

/** The elements of sheets and workbooks have names without a prefix: they are most of their parts. */
export const spreadsheetNamespace = `${office}spreadsheetml/2006/main`;

/** What the strict form of the standard calls the same. */
const strictNames: Readonly<Record<string, string>> = {
  w: 'wordprocessingml/main',
  r: 'officeDocument/relationships',
  m: 'officeDocument/math',
  a: 'drawingml/main',
  pic: 'drawingml/picture',
  c: 'drawingml/chart',
  cdr: 'drawingml/chartDrawing',
  dgm: 'drawingml/diagram',
  lc: 'drawingml/lockedCanvas',
  wp: 'drawingml/wordprocessingDrawing',
  xdr: 'drawingml/spreadsheetDrawing',
  p: 'presentationml/main',
  ep: 'officeDocument/extendedProperties',
  cup: 'officeDocument/customProperties',
  vt: 'officeDocument/docPropsVTypes',
};

/**
 * The way back from URI to prefix. A later entry replaces an earlier one with the same URI, so two
 * prefixes in namespaces must not share a URI: only the last would be found.
 */
const prefixes = new Map<string, string>();
for (const [prefix, uri] of Object.entries(namespaces)) prefixes.set(uri, prefix);
// With the strict URI of w leading to w as well, code that compares prefixed names needs no second
// case for strict files.
for (const [prefix, path] of Object.entries(strictNames)) prefixes.set(strict + path, prefix);
// Files of the time before that edition was published.
prefixes.set(`${microsoft}word/2010/11/wordml`, 'w15');
prefixes.set(`${office}drawingml/2006/3/main`, 'a');
// Sheet elements get an empty prefix, which is a known answer and not a missing one.
for (const uri of [spreadsheetNamespace, `${strict}spreadsheetml/main`, `${microsoft}excel/2006/2`])
  prefixes.set(uri, '');

/**
 * Gives undefined for an unknown URI but an empty string for the spreadsheet ones. Both are falsy,
 * so a caller has to compare with undefined to tell them apart.
 */
export const prefixOfNamespace = (uri: string): string | undefined => prefixes.get(uri);

/** The declarations that names with these prefixes need. */
export const declareNamespaces = (...wanted: readonly string[]): Record<string, string> =>
  Object.fromEntries(
    wanted.flatMap((prefix) =>
      namespaces[prefix] && prefix !== 'xml' ? [[`xmlns:${prefix}`, namespaces[prefix]]] : [],
    ),
  );

/** Extensions that programs may pass over where they do not know them. */
const ignorable = new Set([
  ...['w14', 'w15', 'w16cid', 'w16cex', 'w16se', 'wp14', 'pf'],
  ...['x14ac', 'x15ac', 'x16r2', 'xr', 'xr2', 'xr3', 'xr6', 'xr10'],
]);

/** The attributes of a part's root whose content has names with these prefixes. */
export function rootAttributes(prefixes: Iterable<string>): Record<string, string> {
  // The copy drops duplicates, allows an iterable that can be run through only once, and keeps the
  // later add away from the caller's own set.
  const used = new Set(prefixes);
  // A prefix named in mc:Ignorable must also be declared, so whatever joins ignorable needs an
  // entry in namespaces too.
  const further = [...used].filter((prefix) => ignorable.has(prefix));
  // The empty prefix, xml and unknown prefixes yield no declaration, so the default namespace of a
  // sheet does not come from here.
  if (further.length === 0) return declareNamespaces(...used);
  // The attribute mc:Ignorable itself needs mc declared. For w and w14 the result declares w, w14
  // and mc, and mc:Ignorable is "w14".
  return { ...declareNamespaces(...used.add('mc')), 'mc:Ignorable': further.join(' ') };
}

/** The prefixes of all names in a tree; an empty one for elements without any. */
export function usedPrefixes(element: XmlElement, found = new Set<string>()): Set<string> {
  // Where another element stands in, only that one counts: the names, attributes and children of
  // the replaced element add nothing.
  if (element.instead) return usedPrefixes(element.instead, found);
  const note = (name: string): void => {
    const colon = name.indexOf(':');
    if (colon > 0) found.add(name.slice(0, colon));
  };
  // Only element names can add the empty prefix. An attribute without a prefix belongs to no
  // namespace, so it asks for no declaration.
  if (!element.name.includes(':')) found.add('');
  note(element.name);
  // Names and values alternate in one flat list, names at the even places, hence the step of two.
  for (let i = 0; i < element.attributes.length; i += 2) note(element.attributes[i]!);
  // Requires names prefixes in its value, where note would not see them, yet they must be
  // declared. A value of "wps wp14" adds both, even if no name within uses them.
  if (element.name === 'mc:Choice') for (const needed of element.get('Requires')?.split(' ') ?? []) found.add(needed);
  // An element may also bring a list of prefixes of its own, which counts in addition to its
  // names.
  for (const prefix of element.written?.prefixes ?? []) found.add(prefix);
  // All levels fill the same set, so nothing has to be merged on the way back, and a set passed in
  // by the caller is itself extended.
  for (const child of element.children) usedPrefixes(child, found);
  return found;
}
