import { c_oserct } from '#pravik/common/base/codes/binary/chartBinary.ts';
import { closeItem } from '#pravik/common/base/memory/itemFraming.ts';
import { checkOOXMLSignature } from '#pravik/common/base/zip/checkOOXMLSignature.ts';
import { type PartType, Types } from '#pravik/common/xml/package/partTypes.ts';
import type { Field } from '../../binary/List.ts';
import { encodeWhole } from '../../binary/rest.ts';
import { type Body, inPart } from '../../binary/state.ts';
import { XmlElement } from '../../xml/XmlElement.ts';
import { chartColors, chartStyle } from './style.ts';

// A chart is a part of its own, with the workbook of its data, the drawings on it and the sources of its looks in further
// ones. The binary holds all of them as one list.

const { XLSX, XLSXZIP, XLSXEXTERNAL } = c_oserct.chartspace;

/** What stands in a part of its own: an element names the part, or a relationship alone leads to it. */
export const ownPart = (item: number, type: PartType, root: string, body: Body, element?: string): Field => ({
  items: [item],
  ...(element && { elements: [element] }),
  encode(out, framing, from) {
    const id = element ? from.get('r:id') : out.part.idsOf(type.relationType)[0];
    const part = id === undefined ? undefined : out.part.open(id);
    const content = part?.readRoot();
    if (!part || !content) return;
    const mark = framing.open(out.memory, item);
    inPart(out, part.links, () => encodeWhole(out, body, content, () => part.links.keepUnread()));
    closeItem(out.memory, mark);
  },
  decode(input, _item, length, into) {
    const content = new XmlElement(root);
    const id = input.part.add(type, (links) => {
      inPart(input, links, () => body.decode(input, length, content));
      return content;
    });
    if (!element) return;
    const name = new XmlElement(element, { 'r:id': id });
    if (type === Types.chartEx) name.named = content;
    into.add(name);
  },
});

/**
 * The workbook with a chart's data, or the address at which it lies. Both kinds of charts have the same items for it. One of
 * an older program is kept as it is.
 */
export const workbook = (name: string): Field => ({
  items: [XLSX, XLSXZIP, XLSXEXTERNAL],
  elements: [name],
  encode({ memory, part }, framing, from) {
    from.isValue = true;
    const id = from.get('r:id') ?? '';
    const bytes = part.open(id)?.readBytes();
    const address = part.target(id);
    if (bytes && checkOOXMLSignature(bytes)) {
      const mark = framing.open(memory, XLSXZIP);
      memory.WriteBuffer(bytes);
      closeItem(memory, mark);
    } else if (address && !address.startsWith('/')) framing.text(memory, XLSXEXTERNAL, address);
    else from.isTaken = false;
  },
  decode({ stream, part }, item, length, into) {
    let id: string | undefined;
    if (item === XLSXEXTERNAL) id = part.kept(`${Types.oleObject.relationType} ${stream.GetString2LE(length)}`);
    else if (item === XLSX) id = part.workbook(stream.GetBuffer(length));
    else id = part.add(Types.package, () => stream.GetBuffer(length));
    if (id) into.add(new XmlElement(name, { 'r:id': id }));
  },
});

/** The parts from which a chart's looks were taken. */
export const sourcesOfLooks = ({ styles, colors }: Readonly<Record<'styles' | 'colors', number>>): Field[] => [
  ownPart(styles, Types.chartStyle, 'cs:chartStyle', chartStyle),
  ownPart(colors, Types.chartColors, 'cs:colorStyle', chartColors),
];
