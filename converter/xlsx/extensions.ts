import type { Body } from '../binary/state.ts';
import { XmlElement, xml } from '../xml/XmlElement.ts';

// What newer programs added to sheets, tables and rules stands in extensions, each under an address of its own. Lists read
// it as children like others: the brackets are taken off before, and put on afterwards.

/** The addresses of extensions by the element in them. */
const addresses: Readonly<Record<string, string>> = {
  // Of a sheet.
  'x14:conditionalFormattings': '{78C0D931-6437-407d-A8EE-F0AAD7539E65}',
  'x14:dataValidations': '{CCE6A557-97BC-4b89-ADB6-D9C93CAAB3DF}',
  'x14:sparklineGroups': '{05C60535-1F16-4fd2-B633-F4F36F0B64E0}',
  'x14:slicerList': '{A8765BA9-456A-4dab-B4F3-ACF838C121DE}',
  'x14:ignoredErrors': '{01252117-D84E-4E92-8308-4BE1C098FCBB}',
  'x14:protectedRanges': '{FC87AEE6-9EDD-4A0A-B7FB-166176984837}',
  'x15:timelineRefs': '{7E03D99C-DC04-49d9-9315-930204A7B6E9}',
  'pv:userProtectedRanges': '{6D0F2B4E-5C0B-4E0B-9C59-7A2F6C1D3E85}',
  // Of a workbook.
  'x14:slicerCaches': '{BBE1A952-AA13-448e-AADC-164F8A28A991}',
  'x14:pivotCaches': '{876F7934-8845-4945-9796-88D515C7AA90}',
  'x15:slicerCaches': '{46BE6895-7355-4a93-B00E-2C351335B9C9}',
  'x15:timelineCacheRefs': '{D0CA8CA8-9F24-4464-BF8E-62219DCF47F9}',
  'x15:timelineCachePivotCaches': '{A2CB5862-8E78-49c6-8D9D-AF26E26ADB89}',
  // Of the styles.
  'x14:dxfs': '{46BE6895-7355-4a93-B00E-2C351335B9C9}',
  'x14:slicerStyles': '{EB79DEF2-80B8-43e5-95BD-54CBDDF9020C}',
  'x15:dxfs': '{46F421CA-312F-682f-3DD2-61675219B42D}',
  'x15:timelineStyles': '{9260A510-F301-46a8-8635-F512D64BE5F5}',
  // Of a table, a rule and a slicer's cache.
  'x14:table': '{504A1905-F514-4f6f-8877-14C23A59335A}',
  'x14:id': '{B025F937-C7B1-47D3-B67F-A62EFF666E3E}',
  'x15:tableSlicerCache': '{2F2917AC-EB37-4324-AD4E-5DD8C200BD13}',
  'x15:slicerCacheHideItemsWithNoData': '{470722E0-AACD-4C17-9CDC-17EF765DBC7E}',
};

const isList = (name: string): boolean => name === 'extLst' || name.endsWith(':extLst');

/** Puts the contents of extensions among the children. An extension that nobody here knows goes there itself. */
export function liftExtensions(element: XmlElement): XmlElement {
  const lists = element.children.filter(({ name }) => isList(name));
  if (lists.length === 0) return element;
  element.children = element.children.filter((child) => !isList(child.name));
  for (const extension of lists.flatMap((list) => list.children)) {
    const inner = extension.children;
    if (inner.length > 0 && inner.every(({ name }) => addresses[name])) element.children.push(...inner);
    else element.children.push(extension);
  }
  return element;
}

/** The way back. The children stand in their order already. */
export function sinkExtensions(element: XmlElement): XmlElement {
  const isExtension = ({ name }: XmlElement): boolean => name === 'ext' || addresses[name] !== undefined;
  const extensions = element.children.filter(isExtension);
  if (extensions.length === 0) return element;
  // The list belongs to its element, what is in it to the standard.
  const [prefix = ''] = /^.*:/.exec(element.name) ?? [];
  const list = new XmlElement(`${prefix}extLst`);
  for (const child of extensions) {
    list.add(child.name === 'ext' ? child : xml('ext', { uri: addresses[child.name]! }, child));
  }
  element.children = element.children.filter((child) => !isExtension(child));
  element.add(list);
  return element;
}

/** An element whose extensions hold more of the same. */
export const extended = (body: Body): Body => ({
  ...(body.framing && { framing: body.framing }),
  encode: (out, from) => body.encode(out, liftExtensions(from)),
  decode(input, length, into) {
    body.decode(input, length, into);
    sinkExtensions(into);
  },
});
