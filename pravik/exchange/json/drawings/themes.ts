/*
 * Turns themes and their parts into JSON and back: colour schemes, colour maps, format schemes,
 * fonts and default shapes. Most parts are declared as nodes, tables of rows that serve both
 * directions, while the theme itself and its fonts are handled by methods that are mixed into the
 * writer and the reader. SerTheme and ThemeFromJSON mirror each other key by key, so a key that is
 * changed in one has to change in the other. Both also note the theme by id in the themesMap of
 * their writer or reader.
 */
import {
  g_clr_bg1,
  g_clr_bg2,
  g_clr_tx1,
  g_clr_tx2,
  schemeColorNames,
  schemeOrder,
} from '../../../common/base/codes/schemeColors.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import { ClrMap } from '../../../common/format/colors/ClrMap.ts';
import type { CUniColor } from '../../../common/format/colors/CUniColor.ts';
import { ClrScheme } from '../../../common/format/theme/ClrScheme.ts';
import { CTheme } from '../../../common/format/theme/CTheme.ts';
import { DefaultShapeDefinition } from '../../../common/format/theme/DefaultShapeDefinition.ts';
import { ExtraClrScheme } from '../../../common/format/theme/ExtraClrScheme.ts';
import { CEffectStyle, FmtScheme } from '../../../common/format/theme/FmtScheme.ts';
import { type FontCollection, FontScheme } from '../../../common/format/theme/FontScheme.ts';
import {
  type Codec,
  flag,
  isObject,
  type JsonObject,
  list,
  listOf,
  node,
  objectOf,
  type Row,
  rowsOf,
  text,
} from '../base/node.ts';
import type { ReaderFromJSON } from '../ReaderFromJSON.ts';
import type { WriterToJSON } from '../WriterToJSON.ts';
import { colorNode } from './colors.ts';
import { fillNode } from './fills.ts';
import { listStyle } from './listStyle.ts';
import { bodyProperties, effectsOf, lineNode, shapeProperties, shapeStyle } from './shapeProperties.ts';
import { scene, solid } from './space.ts';

/**
 * The four background and text slots stand in for the first four entries of schemeOrder; from the
 * fifth entry on, the map has the same slots as a scheme.
 */
const mapSlots = [g_clr_bg1, g_clr_tx1, g_clr_bg2, g_clr_tx2, ...schemeOrder.slice(4)];

const color = (slot: number): Row<ClrScheme> => ({
  key: schemeColorNames[slot]!,
  // A slot without a colour hands on its empty value, and the colour node isn't called for it.
  write: ({ colors }, writer) => colors[slot] && colorNode.write(colors[slot], writer),
  read(json, into, reader) {
    const found: CUniColor | undefined = colorNode.read(json, reader);
    // A colour that can't be read leaves the slot as the new scheme made it.
    if (found) into.addColor(slot, found);
  },
});
const scheme = rowsOf<ClrScheme>();
/**
 * The name comes first, then one row for each slot of schemeOrder, keyed by the name of the slot.
 */
export const colorScheme = node(() => new ClrScheme(), [scheme('name', 'name', text), ...schemeOrder.map(color)], {
  type: 'clrScheme',
});

/** Which colour of the scheme a logical colour shows. */
const entry = (slot: number): Row<ClrMap> => ({
  key: schemeColorNames[slot]!,
  // A slot without an entry in the map stands for itself. Because `??` passes over null and
  // undefined only, an entry of 0 still counts as a mapping. A colour without a name becomes
  // undefined, which JSON.stringify leaves out.
  write: (map) => map.getColorName(map.color_map[slot] ?? slot) ?? undefined,
  read(json, map) {
    // Anything but a string is passed over, so the slot keeps what the map had before.
    if (typeof json === 'string') map.setClr(slot, map.getColorIdx(json));
  },
});
export const colorMap = node(() => new ClrMap(), mapSlots.map(entry));

const effective = rowsOf<CEffectStyle>();
/**
 * The rows for effectDag and effectLst get and set the same property, effectProperties, so a style
 * holds one value for both keys. Scene and solid are the nodes that shapes in space use, cast to
 * fit the type of these rows.
 */
const effectStyle = node(
  () => new CEffectStyle(),
  [
    ...(['effectDag', 'effectLst'] as const).map((key) =>
      effectsOf<CEffectStyle>(
        key,
        ({ effectProperties }) => effectProperties,
        (owner, value) => owner.setEffectProperties(value),
      ),
    ),
    effective('scene3d', 'scene3d', scene as Codec<object> as never),
    effective('sp3d', 'sp3d', solid as Codec<object> as never),
  ],
);
const format = rowsOf<FmtScheme>();
export const formatScheme = node(
  () => new FmtScheme(),
  [
    format('name', 'name', text),
    format('bgFillStyleLst', 'bgFillStyleLst', list(fillNode)),
    format('fillStyleLst', 'fillStyleLst', list(fillNode)),
    format('lnStyleLst', 'lnStyleLst', list(lineNode)),
    format('effectStyleLst', 'effectStyleLst', list(effectStyle)),
  ],
  { type: 'fmtScheme' },
);

const start = rowsOf<DefaultShapeDefinition>();
export const definition = node(
  () => new DefaultShapeDefinition(),
  [
    start('bodyPr', 'bodyPr', bodyProperties),
    start('lstStyle', 'lstStyle', listStyle),
    start('spPr', 'spPr', shapeProperties),
    start('style', 'style', shapeStyle),
  ],
);

const extra = rowsOf<ExtraClrScheme>();
export const extraScheme = node(
  () => new ExtraClrScheme(),
  [extra('clrMap', 'clrMap', colorMap), extra('clrScheme', 'clrScheme', colorScheme)],
);

/**
 * Picks out the three typefaces by name, so whatever else a collection holds stays out of the
 * JSON.
 */
const fonts = ({ latin, ea, cs }: FontCollection): JsonObject => ({ latin, ea, cs });

export const themeWriting = methodsOf<WriterToJSON>()({
  SerTheme(theme: CTheme): JsonObject {
    const { clrMap, name, lnDef, spDef, txDef, extraClrSchemeLst, isThemeOverride } = theme;
    const { clrScheme, fmtScheme, fontScheme } = theme.themeElements;
    // The colour map travels under custClrLst, the key where ThemeFromJSON looks for it. A default
    // shape that the theme lacks gets no key, yet objectDefaults is written even when it is empty.
    const written = {
      ...(clrMap && { custClrLst: colorMap.write(clrMap, this) }),
      name,
      objectDefaults: Object.fromEntries(
        Object.entries({ lnDef, spDef, txDef }).flatMap(([key, own]) =>
          own ? [[key, definition.write(own, this)]] : [],
        ),
      ),
      themeElements: {
        clrScheme: colorScheme.write(clrScheme, this),
        fmtScheme: formatScheme.write(fmtScheme, this),
        fontScheme: this.SerFontScheme(fontScheme),
      },
      extraClrSchemeLst: extraClrSchemeLst.map((one) => extraScheme.write(one, this)),
      isThemeOverride,
      id: theme.Id,
    };
    // Kept under the id of the theme, so writing the same theme again replaces its entry.
    this.themesMap[theme.Id] = written;
    return written;
  },
  SerFontScheme: ({ name, majorFont, minorFont }: FontScheme): JsonObject => ({
    name,
    majorFont: fonts(majorFont),
    minorFont: fonts(minorFont),
    type: 'fontScheme',
  }),
  // The rows of the colour map use nothing of a writer, so null will do here. Without a map the
  // result is undefined, not an empty node.
  SerColorMapOvr: (map?: ClrMap | null): JsonObject | undefined =>
    map ? (colorMap.write(map, null) as JsonObject) : undefined,
});

export const themeReading = methodsOf<ReaderFromJSON>()({
  /** What the node leaves out of its schemes stays. */
  ThemeFromJSON(json: unknown, theme = new CTheme()): CTheme {
    const given = objectOf(json);
    const { lnDef, spDef, txDef } = objectOf(given['objectDefaults']);
    const { clrScheme, fmtScheme, fontScheme } = objectOf(given['themeElements']);
    // Extra schemes are handed to the theme one at a time, and an entry that reads as nothing is
    // skipped.
    for (const one of listOf(given['extraClrSchemeLst'])) {
      const kept = extraScheme.read(one, this);
      if (kept) theme.addExtraClrSceme(kept);
    }
    // The name is passed to the setter even if the node has none, unlike the schemes and default
    // shapes, which are set only when there is something to set.
    theme.setName(text.read(given['name'], this));
    if (isObject(lnDef)) theme.setLnDef(definition.read(lnDef, this));
    if (isObject(spDef)) theme.setSpDef(definition.read(spDef, this));
    if (isObject(txDef)) theme.setTxDef(definition.read(txDef, this));
    const colors = colorScheme.read(clrScheme, this);
    if (colors) theme.setColorScheme(colors);
    const formats = formatScheme.read(fmtScheme, this);
    if (formats) theme.setFormatScheme(formats);
    if (isObject(fontScheme)) theme.setFontScheme(this.FontSchemeFromJSON(fontScheme));
    // No map is passed along, so the colours are read into a new ClrMap that takes the place of
    // the theme's former one; the two aren't merged.
    if (isObject(given['custClrLst'])) theme.clrMap = this.ColorMapOvrFromJSON(given['custClrLst']);
    theme.setIsThemeOverride(flag.read(given['isThemeOverride'], this));
    const id = text.read(given['id'], this);
    // The key is the id that stands in the JSON, not the one the theme object has here, so that
    // other nodes of the same JSON can refer to it. A node without an id is read but not entered.
    if (id !== undefined) this.themesMap.set(id, theme);
    return theme;
  },
  FontSchemeFromJSON(json: unknown): FontScheme {
    const { name, majorFont, minorFont } = objectOf(json);
    const fontScheme = new FontScheme();
    // A scheme without a readable name gets an empty one. The two calls below fill the collections
    // that the new scheme already owns.
    fontScheme.setName(text.read(name, this) ?? '');
    this.FontCollectionFromJSON(majorFont, 'major', fontScheme);
    this.FontCollectionFromJSON(minorFont, 'minor', fontScheme);
    return fontScheme;
  },
  FontCollectionFromJSON(json: unknown, kind: string, { majorFont, minorFont }: FontScheme): void {
    // A kind other than major or minor selects no collection, and the optional calls below then do
    // nothing. For a known kind, a typeface that is not given is set to null and doesn't keep its
    // former value.
    const collection = kind === 'major' ? majorFont : kind === 'minor' ? minorFont : null;
    const { latin, ea, cs } = objectOf(json);
    collection?.setLatin(text.read(latin, this) ?? null);
    collection?.setEA(text.read(ea, this) ?? null);
    collection?.setCS(text.read(cs, this) ?? null);
  },
  /** Only the keys that are there change a map. */
  ColorMapOvrFromJSON(json: unknown, map = new ClrMap()): ClrMap {
    // Uses fill, not read, because the caller may pass a map of its own that is to be changed in
    // place.
    return colorMap.fill(json, map, this);
  },
});
