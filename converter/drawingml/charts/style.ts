/*
 * Turns the style part and the colour part of a chart into binary records and back. A style is a
 * run of entries that share one record type and one layout, so the name of each element is stored
 * as a number inside its entry. Writing looks that number up by name. Reading has to find it
 * first, before it can make the element that the rest of the entry fills.
 */
import { c_oserct, chartStyleEntries, st_markerstyle } from '#pravik/common/base/codes/binary/chartBinary.ts';
import { closeItem, items } from '#pravik/common/base/memory/itemFraming.ts';
import { attribute, type Field, group, List, placesOf } from '../../binary/List.ts';
import { within } from '../../binary/Record.ts';
import { encodeWhole } from '../../binary/rest.ts';
import { choice, long, text } from '../../xml/scalars.ts';
import { XmlElement } from '../../xml/XmlElement.ts';
import { bodyProperties } from '../bodyProperties.ts';
import { colorBody, colorElements, modifiers } from '../colors.ts';
import { fontReference, shapeProperties, styleReference } from '../shapeProperties.ts';
import { textRunProperties } from '../text.ts';
import { list, listOf, numeral } from './members.ts';

// The two parts from which a chart's looks were taken: how each of its elements looks, and the colours of its series.

const T = c_oserct;

const reference = list(within(0, styleReference));
const entry = listOf(
  T.chartstyleentry,
  {
    lnRef: reference,
    lineWidthScale: numeral,
    fillRef: reference,
    effectRef: reference,
    fontRef: list(within(0, fontReference)),
    spPr: list(within(0, shapeProperties)),
    defRPr: list(within(0, textRunProperties)),
    bodyPr: list(within(0, bodyProperties)),
  },
  'cs',
);

const nameOf = (name: string): string => `cs:${name}`;
/**
 * Keyed by the prefixed element name, because encode looks up `from.name` as it stands in the
 * file; the map below turns the pairs round for decode.
 */
const types = new Map<string, number>(Object.entries(chartStyleEntries).map(([name, type]) => [nameOf(name), type]));
const names = new Map([...types].map(([name, type]) => [type, name]));

const entries: Field = {
  items: [T.chartstyle.ENTRY],
  elements: [...types.keys()],
  encode(out, framing, from) {
    const mark = framing.open(out.memory, T.chartstyle.ENTRY);
    // The lookup cannot miss as long as the field is handed only elements that it lists, since
    // that list is made of the keys of the same map.
    items.byte(out.memory, T.chartstyleentry.TYPE, types.get(from.name)!);
    encodeWhole(out, entry, from);
    closeItem(out.memory, mark);
  },
  decode(input, _item, length, into) {
    const { stream } = input;
    const start = stream.cur;
    let name: string | undefined;
    // First pass: it looks only for the type, since the element cannot be made without its name.
    items.read(stream, length, (item) => {
      if (item === T.chartstyleentry.TYPE) name = names.get(stream.GetUChar());
    });
    // A missing or unknown type adds no element.
    if (!name) return;
    // The first pass has moved the stream past the content, so the second must go back to where
    // the entry began.
    stream.Seek2(start);
    entry.decode(input, length, into.add(new XmlElement(name)));
  },
};

const markerLayout = 'cs:dataPointMarkerLayout';
export const chartStyle = new List(items, [
  attribute('id', T.chartstyle.ID, long),
  // Files want them by their names.
  ...placesOf(...[...types.keys(), markerLayout].sort()),
  entries,
  group(
    markerLayout,
    T.chartstyle.MARKERLAYOUT,
    new List(items, [
      attribute('symbol', T.markerlayout.symbol, choice(st_markerstyle)),
      attribute('size', T.markerlayout.size, long),
    ]),
  ),
]);

/**
 * One record type serves for whichever colour element stands in the file. The element's name is
 * not stored here: colorBody makes it again from the kind in the nested record.
 */
const sequenceColor: Field = {
  items: [T.chartcolors.COLOR],
  elements: colorElements,
  encode(out, framing, from) {
    const mark = framing.open(out.memory, T.chartcolors.COLOR);
    within(0, colorBody).encode(out, from);
    closeItem(out.memory, mark);
  },
  decode: (input, _item, length, into) => within(0, colorBody).decode(input, length, into),
};

export const chartColors = new List(
  items,
  [
    attribute('meth', T.chartcolors.METH, text),
    attribute('id', T.chartcolors.ID, long),
    sequenceColor,
    group('cs:variation', T.chartcolors.VARIATION, modifiers),
  ],
  true,
);
