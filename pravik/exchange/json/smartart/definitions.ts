/*
 * Holds the codecs for the colour and style definitions of a diagram, together with the category
 * list and titles that such definitions share. Each definition is a node whose labels sit in a map
 * in the model but in an array in JSON; reading hands them one by one to the definition, which
 * files them itself. Colour lists carry a `type` that is checked on reading, whereas the text
 * properties of a style label are cut down to their body properties.
 */
import { CBodyPr } from '../../../common/format/text/CBodyPr.ts';
import { ClrLst, ColorDefStyleLbl, ColorsDef } from '../../../common/smartart/model/ColorsDef.ts';
import { CatLst, DiagramCategory, DiagramTitle } from '../../../common/smartart/model/records.ts';
import { StyleDef, StyleDefStyleLbl } from '../../../common/smartart/model/StyleDef.ts';
import {
  type Codec,
  isObject,
  type JsonObject,
  list,
  listOf,
  type NodeCodec,
  node,
  number,
  objectOf,
  type Row,
  rowsOf,
  text,
} from '../base/node.ts';
import { colorNode } from '../drawings/colors.ts';
import { bodyProperties, shapeStyle } from '../drawings/shapeProperties.ts';
import { scene, solid } from '../drawings/space.ts';
import { diagramWords } from './diagramWords.ts';

// What every definition of a diagram says of itself, and those of its colours and styles.

const category = rowsOf<DiagramCategory>();
const categories = list(
  node(() => new DiagramCategory(), [category('type', 'type', text), category('pri', 'pri', number)]),
);
/**
 * In JSON the list is a plain array, without the object that holds it in the model. Reading gives
 * a `CatLst` even when no categories can be read; its list is then empty.
 */
export const categoryList: Codec<CatLst> = {
  write: ({ list: items }, writer) => categories.write(items, writer),
  read: (json, reader) => Object.assign(new CatLst(), { list: categories.read(json, reader) ?? [] }),
};
const title = rowsOf<DiagramTitle>();
/**
 * The type is passed beside the rows and is no field that they fill. It can differ from the key it
 * stands under: `title` goes with `diagramTitle`, while `desc` goes with `desc`.
 */
export const titleOf = (type: 'desc' | 'diagramTitle'): NodeCodec<DiagramTitle> =>
  node(() => new DiagramTitle(), [title('lang', 'lang', text), title('val', 'val', text)], { type });

/** What was added to a definition by the names of its shapes. */
const labels = <L, T extends { readonly styleLbl: Map<string, L>; addToLstStyleLbl(label: L): void }>(
  codec: Codec<L>,
): Row<T> => ({
  key: 'styleLbl',
  // The map's keys are not written. Each label carries its name in a row of its own, and an empty
  // map gives an empty array.
  write: ({ styleLbl }, writer) => [...styleLbl.values()].map((label) => codec.write(label, writer)),
  // Adds to the labels that the definition already has and clears nothing. Labels that cannot be
  // read are passed over.
  read(json, into, reader) {
    for (const one of listOf(json)) {
      const label = codec.read(one, reader);
      if (label) into.addToLstStyleLbl(label);
    }
  },
});

// Colours

const colorKinds = [
  'effectClrLst',
  'fillClrLst',
  'linClrLst',
  'txEffectClrLst',
  'txFillClrLst',
  'txLinClrLst',
] as const;
/**
 * Derived from the array, so the kinds allowed by the compiler and those accepted while reading
 * stay the same.
 */
export type ColorListKind = (typeof colorKinds)[number];

const spread = rowsOf<ClrLst>();
const colorRows = node(
  () => new ClrLst(),
  [
    spread('hueDir', 'hueDir', diagramWords.HueDir),
    spread('meth', 'meth', diagramWords.ClrAppMethod),
    spread('list', 'list', list(colorNode)),
  ],
);
/** Any list of colours can stand in the place of another one. */
export const colorListOf = (type: ColorListKind): Codec<ClrLst> => ({
  // `type` names the place where the list stands now, not the one it was read from: a list read as
  // `linClrLst` into the fill row is written as `fillClrLst`.
  write: (value, writer) => ({ type, ...(colorRows.write(value, writer) as JsonObject) }),
  // Checks for a known kind, not for the kind asked for. A `linClrLst` is accepted under
  // `fillClrLst`; a missing or unknown type gives undefined.
  read: (json, reader) =>
    (colorKinds as readonly unknown[]).includes(objectOf(json)['type']) ? colorRows.read(json, reader) : undefined,
});
const colored = rowsOf<ColorDefStyleLbl>();
/**
 * Each kind serves as key, field and expected type at once, so a new kind in `colorKinds` also
 * needs a field of that name in `ColorDefStyleLbl`.
 */
export const colorLabel = node(
  () => new ColorDefStyleLbl(),
  [...colorKinds.map((name) => colored(name, name, colorListOf(name))), colored('name', 'name', text)],
);
const colors = rowsOf<ColorsDef>();
/**
 * `labels` gets its types spelled out because the owner's type occurs only in its result, where
 * the codec argument cannot settle it.
 */
export const colorsDefinition = node(
  () => new ColorsDef(),
  [
    colors('catLst', 'catLst', categoryList),
    colors('desc', 'desc', titleOf('desc')),
    labels<ColorDefStyleLbl, ColorsDef>(colorLabel),
    colors('title', 'title', titleOf('diagramTitle')),
    colors('minVer', 'minVer', text),
    colors('uniqueId', 'uniqueId', text),
  ],
);

// Styles

/** Of a text only how it stands in its shape is told. */
const textPlace: Codec<CBodyPr> = {
  write: (value, writer) => ({ bodyPr: bodyProperties.write(value, writer) }),
  // Three outcomes: no object gives undefined, an object without readable `bodyPr` gives a fresh
  // `CBodyPr`, and otherwise the properties read are used. Any other key of the text is ignored.
  read: (json, reader) => (isObject(json) ? (bodyProperties.read(json['bodyPr'], reader) ?? new CBodyPr()) : undefined),
};
const styled = rowsOf<StyleDefStyleLbl>();
export const styleLabel = node(
  () => new StyleDefStyleLbl(),
  [
    styled('scene3d', 'scene3d', scene),
    styled('sp3d', 'sp3d', solid),
    styled('style', 'style', shapeStyle),
    styled('txPr', 'txPr', textPlace),
    styled('name', 'name', text),
  ],
);
const styles = rowsOf<StyleDef>();
/**
 * The scene given here belongs to the whole definition; each label can carry another one of its
 * own.
 */
export const styleDefinition = node(
  () => new StyleDef(),
  [
    styles('catLst', 'catLst', categoryList),
    styles('desc', 'desc', titleOf('desc')),
    styles('scene3d', 'scene3d', scene),
    labels<StyleDefStyleLbl, StyleDef>(styleLabel),
    styles('minVer', 'minVer', text),
    styles('title', 'title', titleOf('diagramTitle')),
    styles('uniqueId', 'uniqueId', text),
  ],
);
