/*
 * Turns chart XML into a model and a model back into XML, by way of the same binary form in both
 * directions. Reading encodes the XML into memory and lets BinaryChartReader fill a new chart
 * space; writing lets BinaryChartWriter fill memory and decodes that into XML. Small link objects
 * play the package around the chart, answering requests for related parts from a record or
 * collecting new parts in a list. The prefix of the root, or the model itself, decides between
 * ordinary and extended charts.
 */
import type { Field } from '#converter/binary/List.ts';
import type { SourceLinks, TargetLinks } from '#converter/binary/state.ts';
import { chart } from '#converter/drawingml/charts/chart.ts';
import { extendedChart } from '#converter/drawingml/charts/extendedChart.ts';
import { declareNamespaces } from '#converter/xml/namespaces.ts';
import { elementToText, XmlElement } from '#converter/xml/XmlElement.ts';
import { readXml } from '#converter/xml/XmlTreeReader.ts';
import { CMemory } from '../../base/memory/CMemory.ts';
import { FT_Stream2 } from '../../base/memory/FT_Stream2.ts';
import { items } from '../../base/memory/itemFraming.ts';
import { BinaryChartReader } from '../binary/BinaryChartReader.ts';
import { BinaryChartWriter } from '../binary/BinaryChartWriter.ts';
import { CChartSpace } from '../model/CChartSpace.ts';

// Charts of tests come from the texts that files hold, and can be turned into such texts again.

const declared = Object.entries(declareNamespaces('a', 'c', 'c15', 'cdr', 'cs', 'cx', 'r'))
  .map(([name, uri]) => `${name}="${uri}"`)
  .join(' ');
const kindOf = (isExtended: boolean): Field => (isExtended ? extendedChart : chart);
const same = (id: string): string => id;

/** The chart of a part's root, such as `<c:chartSpace><c:chart>…`. */
export function chartOf(text: string, parts: Readonly<Record<string, string>> = {}): CChartSpace {
  const isExtended = text.startsWith('<cx:');
  // The chart is spread in last, so its text wins over a part that is also named chart.
  const all: Readonly<Record<string, string>> = { ...parts, chart: text };
  const links: SourceLinks = {
    open: (id) => ({
      links,
      readBytes: () => undefined,
      // Puts the namespace declarations right behind the name of the root, so test texts can use
      // the prefixes without declaring them. An id that has no text gives undefined.
      readRoot: () => (all[id] ? readXml(all[id].replace(/^<[\w:]+/, `$& ${declared}`)) : undefined),
    }),
    isEmpty: true,
    // A related part is found when the relation type ends with its key in the record.
    idsOf: (relation) => Object.keys(parts).filter((name) => relation.endsWith(name)),
    target: same,
    slide: () => undefined,
    picture: same,
    keep: same,
    keepUnread: () => [],
    take: () => undefined,
  };
  const memory = new CMemory();
  const frame = new XmlElement('frame');
  // This id is the key under which the chart's text was stored above; the encoder follows it
  // through the links.
  frame.set('r:id', 'chart');
  kindOf(isExtended).encode({ memory, part: links }, items, frame);
  const space = new CChartSpace();
  const stream = new FT_Stream2(memory.GetDataUint8());
  items.read(stream, stream.size, (_item, length) => {
    const reader = new BinaryChartReader(stream);
    if (isExtended) reader.ExternalReadCT_ChartExSpace(length, space);
    else reader.ExternalReadCT_ChartSpace(length, space);
  });
  return space;
}

/** The texts of the parts that a chart is saved as; the first is the chart itself. */
export function textsOf(space: CChartSpace): string[] {
  const isExtended = space.isChartEx();
  const memory = new CMemory();
  const writer = new BinaryChartWriter(memory);
  if (isExtended) writer.WriteCT_ChartExSpace(space);
  else writer.WriteCT_ChartSpace(space);
  const texts: string[] = [];
  const links: TargetLinks = {
    isOfWorkbook: true,
    add(_type, make) {
      // The place is taken before the content is made. Making it can add further parts, and so the
      // chart stays first in the list although its nested parts are finished earlier.
      const place = texts.push('') - 1;
      const content = make(links);
      if (content instanceof XmlElement) texts[place] = elementToText(content);
      return `part${place}`;
    },
    link: same,
    slide: () => undefined,
    picture: (name) => ['r:embed', name],
    media: (link) => ({ link }),
    workbook: () => undefined,
    kept: same,
    readKept: () => undefined,
    offer: ({ name }) => name,
  };
  const stream = new FT_Stream2(memory.GetDataUint8());
  const [item] = kindOf(isExtended).items;
  kindOf(isExtended).decode({ stream, part: links }, item!, memory.pos, new XmlElement('frame'));
  return texts;
}
