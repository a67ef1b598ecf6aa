import { items } from '#pravik/common/base/memory/itemFraming.ts';
import { type PartType, Types } from '#pravik/common/xml/package/partTypes.ts';
import { group, List } from '../binary/List.ts';
import { array, Record } from '../binary/Record.ts';
import type { Body, Decoder } from '../binary/state.ts';
import type { PartLinks, TargetPackage } from '../package/TargetPackage.ts';
import { readEscapes, writeEscapes } from '../xlsx/strings.ts';
import { long, onOff, type Scalar, text } from '../xml/scalars.ts';
import { XmlElement } from '../xml/XmlElement.ts';
import { leaveOutPeople } from './nobody.ts';
import { furtherTexts, type TextField, TextRecord } from './TextRecord.ts';
import { variant } from './variant.ts';

// What a file says about itself, in three parts: each is a record that the editors read and write.

const flag: Scalar = { ...onOff, decode: (value) => (value ? 'true' : 'false') };
/** Where a text has several lines, their ends are written as in the texts of spreadsheets. */
const lines: Scalar<string> = { width: 'text', encode: readEscapes, decode: writeEscapes };
const date = (index: number, name: string): TextField => [index, name, text, ['xsi:type', 'dcterms:W3CDTF']];

const core = new TextRecord(
  [
    [0, 'dc:title', text],
    [1, 'dc:creator', text],
    [2, 'cp:lastModifiedBy', text],
    [3, 'cp:revision', text],
    date(4, 'dcterms:created'),
    date(5, 'dcterms:modified'),
  ],
  [
    furtherTexts(
      0,
      new TextRecord([
        [6, 'cp:category', text],
        [7, 'cp:contentStatus', text],
        [8, 'dc:description', lines],
        [9, 'dc:identifier', text],
        [10, 'cp:keywords', text],
        [11, 'dc:language', text],
        [12, 'cp:lastPrinted', text],
        [13, 'dc:subject', text],
        [14, 'cp:version', text],
      ]),
    ),
  ],
);

/** The headings of parts and their titles are kept as they came. */
const extended = new TextRecord(
  [
    [0, 'ep:Template', text],
    [1, 'ep:Application', text],
    [2, 'ep:PresentationFormat', text],
    [3, 'ep:Company', text],
    [4, 'ep:AppVersion', text],
    [5, 'ep:TotalTime', long],
    [6, 'ep:Words', long],
    [7, 'ep:Paragraphs', long],
    [8, 'ep:Slides', long],
    [9, 'ep:Notes', long],
    [10, 'ep:HiddenSlides', long],
    [11, 'ep:MMClips', long],
    [12, 'ep:ScaleCrop', flag],
    [13, 'ep:LinksUpToDate', flag],
    [14, 'ep:SharedDoc', flag],
    [15, 'ep:HyperlinksChanged', flag],
  ],
  [
    furtherTexts(
      0,
      new TextRecord([
        [16, 'ep:Characters', long],
        [17, 'ep:CharactersWithSpaces', long],
        [18, 'ep:DocSecurity', long],
        [19, 'ep:HyperlinkBase', text],
        [20, 'ep:Lines', long],
        [21, 'ep:Manager', text],
        [22, 'ep:Pages', long],
      ]),
    ),
  ],
);

const property = new Record(
  [
    [0, 'fmtid', text],
    [1, 'pid', long],
    [2, 'name', text],
    [3, 'linkTarget', text],
  ],
  [variant(0)],
);
const custom = new Record([], [array(0, new List(items, [group('cup:property', 0, property)], true))]);

/** The numbers that the three tables have in a binary. */
export interface InformationTables {
  readonly Core: number;
  readonly App: number;
  readonly CustomProperties: number;
}

interface InformationPart {
  readonly table: keyof InformationTables;
  /** What the relationship of the package is called in both editions of the standard. */
  readonly kinds: readonly string[];
  readonly type: PartType;
  readonly root: string;
  readonly body: Body;
}

export const informationParts: readonly InformationPart[] = [
  {
    table: 'Core',
    kinds: ['core-properties'],
    type: Types.coreFileProperties,
    root: 'cp:coreProperties',
    body: core,
  },
  {
    table: 'App',
    kinds: ['extended-properties', 'extendedProperties'],
    type: Types.extendedFileProperties,
    root: 'ep:Properties',
    body: extended,
  },
  {
    table: 'CustomProperties',
    kinds: ['custom-properties', 'customProperties'],
    type: Types.customFileProperties,
    root: 'cup:Properties',
    body: custom,
  },
];

/**
 * Adds the parts to a file whose tables the function finds: it gives where their records begin, and their lengths. A file can
 * ask that nobody is named in it.
 */
export function addInformation(
  file: TargetPackage,
  input: Decoder & { part: PartLinks },
  tables: InformationTables,
  find: (table: number) => { readonly start: number; readonly length: number } | undefined,
  isNameless: boolean,
): void {
  for (const { table, type, root: name, body } of informationParts) {
    const place = find(tables[table]);
    if (!place) continue;
    const { filename, contentType, relationType } = type;
    const root = new XmlElement(name);
    input.part = file.linksOf(filename);
    input.stream.Seek2(place.start);
    body.decode(input, place.length, root);
    if (isNameless) leaveOutPeople(root);
    if (root.children.length === 0) continue;
    file.addXml(filename, contentType, root);
    file.linksOf('/').relate(relationType, filename);
  }
}
