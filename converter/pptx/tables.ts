/*
 * Turns the tables of slides and their styles into binary items and back, and shortens tables that
 * are too large. A table consists of properties, grid columns and rows, a row of cells, a cell of
 * a text body and properties; a style describes text, borders and fills for the parts of a table.
 * Most of this is declared in records, but table properties and the style list have bodies of
 * their own, since an element or a nested list has to be fitted to a record's attributes there.
 * limitTables works on the XML tree itself and changes it in place.
 */
import { TableCellChild, TableStylePart } from '#pravik/common/base/codes/slides.ts';
import { closeItem, items } from '#pravik/common/base/memory/itemFraming.ts';
import { type Field, group, keptPlaces, List, placeOf, wrapped } from '../binary/List.ts';
import { array, arrayIn, Record, within } from '../binary/Record.ts';
import type { Body } from '../binary/state.ts';
import { anchors, directions, overflows } from '../drawingml/bodyProperties.ts';
import { color } from '../drawingml/colors.ts';
import { fill, fillKinds } from '../drawingml/fills.ts';
import { line, lineBody } from '../drawingml/lines.ts';
import { fontReference, styleReference } from '../drawingml/shapeProperties.ts';
import { textBody } from '../drawingml/text.ts';
import { emu } from '../drawingml/units.ts';
import { choice, countUpTo, onOff, text } from '../xml/scalars.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';

// Tables of slides, and the styles that they take.

const edge = (name: string, type: number): Field => group(name, type, within(0, lineBody));

const cellProperties = new Record(
  [
    [0, 'marL', emu],
    [1, 'marR', emu],
    [2, 'marT', emu],
    [3, 'marB', emu],
    [4, 'vert', directions],
    [5, 'anchor', anchors],
    [6, 'anchorCtr', onOff],
    [7, 'horzOverflow', overflows],
  ],
  [
    edge('a:lnL', TableCellChild.Left),
    edge('a:lnR', TableCellChild.Right),
    edge('a:lnT', TableCellChild.Top),
    edge('a:lnB', TableCellChild.Bottom),
    edge('a:lnTlToBr', TableCellChild.FallingDiagonal),
    edge('a:lnBlToTr', TableCellChild.RisingDiagonal),
    ...keptPlaces('a:cell3D'),
    fill(TableCellChild.Fill),
    ...keptPlaces('a:headers'),
  ],
);

/**
 * The text body is listed first but is item 1, the properties item 0: the order of the fields and
 * their numbers are independent.
 */
const cell = new Record(
  [
    [0, 'id', text],
    [1, 'rowSpan', countUpTo(1000)],
    [2, 'gridSpan', countUpTo(1000)],
    [3, 'hMerge', onOff],
    [4, 'vMerge', onOff],
  ],
  [group('a:txBody', 1, textBody), group('a:tcPr', 0, cellProperties)],
);
const row = new Record([[0, 'h', emu]], [array(0, new List(items, [group('a:tc', 1, cell)], true))]);

const flatProperties = new Record(
  [
    [0, 'style', text],
    [1, 'rtl', onOff],
    [2, 'firstRow', onOff],
    [3, 'firstCol', onOff],
    [4, 'lastRow', onOff],
    [5, 'lastCol', onOff],
    [6, 'bandRow', onOff],
    [7, 'bandCol', onOff],
  ],
  [fill(0)],
);

/** The style stands in an element of its own. */
const properties: Body = {
  framing: items,
  encode(out, from) {
    const style = from.child('a:tableStyleId')?.text;
    const { attributes } = from;
    // The attributes are a flat list of names and values, so the style goes on as two entries, and
    // flatProperties can write it as its attribute 0.
    if (style) attributes.push('style', style);
    flatProperties.encode(out, from);
    // Takes the borrowed pair off again, so that the source tree is left as it was. This relies on
    // the pair still being the last two entries.
    if (style) attributes.length -= 2;
  },
  decode(input, length, into) {
    // Taken before anything is read: the cursor moves on with the attributes, and the children get
    // what remains up to here.
    const end = input.stream.cur + length;
    flatProperties.decodeAttributes(input, end, into);
    // The style was read like any attribute. Removing name and value together keeps it from
    // staying on the element as an attribute; the second of the two removed entries is the id.
    const at = into.attributes.indexOf('style');
    const style = at < 0 ? undefined : into.attributes.splice(at, 2)[1];
    if (style) into.add(xml('a:tableStyleId', {}, style));
    flatProperties.children.decode(input, end - input.stream.cur, into);
  },
};

const column = new Record([[0, 'w', emu]]);
const tableBody = new Record(null, [
  group('a:tblPr', 0, properties),
  arrayIn('a:tblGrid', 1, new List(items, [group('a:gridCol', 0, column)], true)),
  placeOf('a:tr'),
  array(2, new List(items, [group('a:tr', 0, row)], true)),
]);

/** Cells of one table. All of them are laid out before any is seen, and people put far fewer on a slide. */
const mostCells = 10_000;

/** Takes the end off tables that are too long for a slide. */
export function limitTables(root: XmlElement, log: (line: string) => void): void {
  // Goes down through the tree but not into tables, whose rows are dealt with here.
  for (const child of root.children) {
    if (child.name !== 'a:tbl') {
      limitTables(child, log);
      continue;
    }
    let cells = 0;
    // The running sum counts the children of each row and never falls, so once a row goes over the
    // limit, those after it go too. With rows of 3,000 cells three stay, at 9,000, and the fourth,
    // which makes 12,000, is dropped. A sum of exactly 10,000 still passes. Children that are not
    // rows, such as the grid, are kept.
    const rows = child.children.filter(
      ({ name, children }) => name !== 'a:tr' || (cells += children.length) <= mostCells,
    );
    // One line for each shortened table, however many rows are gone.
    if (rows.length < child.children.length) log('a table has too many rows and cells');
    child.children = rows;
  }
}

/** A table as what a graphic frame holds. */
export const table: Field = group('a:tbl', 2, tableBody);

// Styles

const fontStyle = new Record(
  [
    [0, 'b', choice({ on: 1, off: 0 })],
    [1, 'i', choice({ on: 1, off: 0 })],
  ],
  [group('a:fontRef', 0, fontReference), color(1)],
);

/** A border is a line of its own, or one of the theme. */
const border = new Record(null, [line(0), group('a:lnRef', 1, styleReference)]);
/**
 * The position in the list is the item number, from left with 0 to tr2bl with 7, so a name can be
 * added at the end but not moved.
 */
const borders = new Record(
  null,
  ['left', 'right', 'top', 'bottom', 'insideH', 'insideV', 'tl2br', 'tr2bl'].map((name, type) =>
    group(`a:${name}`, type, border),
  ),
);
/** A fill within an element that holds nothing else. */
const ownFill = group('a:fill', 1, new Record(null, [wrapped(0, fillKinds)]));
const themeFill = group('a:fillRef', 2, styleReference);
const cellStyle = new Record(null, [group('a:tcBdr', 0, borders), ownFill, themeFill]);
const part = new Record(null, [group('a:tcTxStyle', 0, fontStyle), group('a:tcStyle', 1, cellStyle)]);
/**
 * The fills keep the numbers 1 and 2 that they have in a cell style; 0, which is the borders
 * there, is not used.
 */
const background = new Record(null, [ownFill, themeFill]);

/**
 * Each entry of TableStylePart gives an element name and its item number. tblBg is a background
 * and has fills alone; the other parts have a text style and a cell style.
 */
const style = new Record(
  [
    [0, 'styleId', text],
    [1, 'styleName', text],
  ],
  Object.entries(TableStylePart).map(([name, type]) => group(`a:${name}`, type, name === 'tblBg' ? background : part)),
);
const styles = new List(items, [group('a:tblStyle', 0, style)], true);
const defaultStyle = new Record([[0, 'def', text]]);

/** The styles stand in a record of their own behind the attribute that names the usual one. */
export const tableStyles: Body = {
  encode(out, from) {
    defaultStyle.encode(out, from);
    // The styles go into one item of type 0 behind the attribute. The mark has to be kept until
    // they are written, since closeItem needs it to end the item.
    const mark = items.open(out.memory, 0);
    styles.encode(out, from);
    closeItem(out.memory, mark);
  },
  decode(input, length, into) {
    const end = input.stream.cur + length;
    defaultStyle.decodeAttributes(input, end, into);
    // The item type is not looked at, as the encoder writes a single kind of item here.
    items.read(input.stream, end - input.stream.cur, (_type, size) => styles.decode(input, size, into));
  },
};
