/*
 * Turns colours, borders, shadings and tab leaders into JSON and back, for the formatting of text,
 * paragraphs and tables. The colour node serves as the codec of single rows in the border and
 * shading nodes, next to the style reference and fill taken from drawings. Where a value needs a
 * unit, a range or a word, a small codec or row here does the conversion in both directions.
 */
import { border_None, border_Single } from '../../../common/base/codes/borders.ts';
import { c_oKweTabLeader } from '../../../common/base/codes/textFormatting.ts';
import { CDocumentBorder } from '../../../common/formatting/CDocumentBorder.ts';
import { CDocumentColor } from '../../../common/formatting/CDocumentColor.ts';
import { CDocumentShd } from '../../../common/formatting/CDocumentShd.ts';
import { FromXml_ST_Shd, ToXml_ST_Shd } from '../../../common/formatting/shadingNames.ts';
import { type Codec, flag, node, number, rowsOf, words } from '../base/node.ts';
import { fillNode } from '../drawings/fills.ts';
import { styleRef } from '../drawings/shapeProperties.ts';

// What properties of characters, paragraphs and tables have in common.

const color = rowsOf<CDocumentColor>();
/**
 * A channel is read only as a whole number from 0 to 255. 255 passes, while 256, -1, 1.5 and the
 * string "12" give undefined.
 */
const colorByte: Codec<number> = {
  write: (value) => value,
  read: (json) => (Number.isInteger(json) && Number(json) >= 0 && Number(json) < 256 ? Number(json) : undefined),
};
/** A plain colour, or the automatic one. */
export const documentColor = node(
  () => new CDocumentColor(),
  [color('auto', 'Auto', flag), color('r', 'r', colorByte), color('g', 'g', colorByte), color('b', 'b', colorByte)],
);

const border = rowsOf<CDocumentBorder>();
/**
 * The new border starts as a single line, so JSON that says nothing of the kind of line still
 * gives one that can be seen.
 */
export const borderNode = node(
  () => Object.assign(new CDocumentBorder(), { Value: border_Single }),
  [
    border('color', 'Color', documentColor),
    border('lineRef', 'LineRef', styleRef),
    {
      key: 'sz',
      write: (from) => from.getSizeIn8Point(),
      // A size that `number` can't read leaves the width the new border already has; the space
      // below follows the same rule.
      read: (json, into) => {
        const size = number.read(json, null);
        if (size !== undefined) into.setSizeIn8Point(size);
      },
    },
    {
      key: 'space',
      write: (from) => from.getSpaceInPoint(),
      read: (json, into) => {
        const space = number.read(json, null);
        if (space !== undefined) into.setSpaceInPoint(space);
      },
    },
    border('themeColor', 'Unifill', fillNode),
    {
      key: 'value',
      // Two words are known here: a Value other than border_Single is written as 'none'. Reading
      // turns anything but 'none' into a single line, a missing word included.
      write: ({ Value }) => (Value === border_Single ? 'single' : 'none'),
      read: (json, into) => void (into.Value = json === 'none' ? border_None : border_Single),
    },
    // The kind of a line that isn't a single one.
    border('kind', 'Kind', number),
  ],
);

const shading = rowsOf<CDocumentShd>();
/**
 * The JSON holds the name of the pattern, the model its code. Something other than a string gives
 * undefined before the name is looked up.
 */
const pattern: Codec<CDocumentShd['Value']> = {
  write: (value) => ToXml_ST_Shd(value),
  read: (json) => (typeof json === 'string' ? FromXml_ST_Shd(json) : undefined),
};
export const shadingNode = node(
  () => new CDocumentShd(),
  [
    shading('val', 'Value', pattern),
    shading('color', 'Color', documentColor),
    shading('fill', 'Fill', documentColor),
    shading('fillRef', 'FillRef', styleRef),
    shading('themeColor', 'Unifill', fillNode),
    shading('themeFill', 'ThemeFill', fillNode),
  ],
);

export const tabLeaders = words(
  {
    none: c_oKweTabLeader.None,
    dot: c_oKweTabLeader.Dot,
    hyphen: c_oKweTabLeader.Hyphen,
    underscore: c_oKweTabLeader.Underscore,
    heavy: c_oKweTabLeader.Heavy,
    middleDot: c_oKweTabLeader.MiddleDot,
  },
  null,
) as Codec<number>;
