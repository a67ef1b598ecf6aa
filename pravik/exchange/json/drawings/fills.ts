/*
 * Carries fills and effects of drawings to JSON and back. A fill is an outer record with its
 * opacity around an inner one, whose type word picks the codec. Fills and effects contain each
 * other: a picture fill has a list of effects, and an effect can hold a fill or further effects.
 * The references to codecs defined further down are therefore wrapped in later, since using those
 * constants directly would fail while the module loads. Effects need no rows of their own, as
 * their records already list their fields.
 */
import * as drawing from '../../../common/base/codes/drawing.ts';
import type { RecordCode } from '../../../common/base/records/record.ts';
import { type CBaseEffect, createEffect } from '../../../common/format/effects/CBaseEffect.ts';
import { CEffectLst } from '../../../common/format/effects/CEffectLst.ts';
import { CEffectProperties } from '../../../common/format/effects/CEffectProperties.ts';
import type { CEffectContainer } from '../../../common/format/effects/effects.ts';
import { CBlipFill, CBlipFillStretch, CBlipFillTile } from '../../../common/format/fills/CBlipFill.ts';
import { CSrcRect } from '../../../common/format/fills/CSrcRect.ts';
import { CUniFill } from '../../../common/format/fills/CUniFill.ts';
import {
  CGradFill,
  CGrpFill,
  CGs,
  CNoFill,
  CPattFill,
  CSolidFill,
  type FillKind,
  GradLin,
  GradPath,
} from '../../../common/format/fills/fillKinds.ts';
import {
  type Codec,
  flag,
  isObject,
  later,
  list,
  type NodeCodec,
  node,
  number,
  objectOf,
  orNull,
  places,
  rowsOf,
  text,
  union,
  words,
} from '../base/node.ts';
import { colorNode } from './colors.ts';
import { pictureId } from './pictures.ts';

const { c_oKweFill, c_oKweRectAlignType, GradPathKind, patternNames } = drawing;

const rect = rowsOf<CSrcRect>();
/**
 * Serves as the source part of a picture, the area a picture is stretched over and the focus of a
 * path gradient.
 */
export const rectangle = node(
  () => new CSrcRect(),
  [rect('b', 'b', number), rect('l', 'l', number), rect('r', 'r', number), rect('t', 't', number)],
);

const solid = rowsOf<CSolidFill>();
const stop = rowsOf<CGs>();
const grad = rowsOf<CGradFill>();
const linear = rowsOf<GradLin>();
const path = rowsOf<GradPath>();
const pattern = rowsOf<CPattFill>();
const picture = rowsOf<CBlipFill>();
const tile = rowsOf<CBlipFillTile>();
const stretch = rowsOf<CBlipFillStretch>();

/**
 * Some keys differ from the fields: gsLst fills colors, ang fills angle, fillToRect fills rect.
 * The direction and the path are separate rows, and nothing here keeps a gradient from having
 * both.
 */
export const gradient = node(
  () => new CGradFill(),
  [
    grad(
      'gsLst',
      'colors',
      list(node(() => new CGs(), [stop('color', 'color', colorNode), stop('pos', 'pos', number)])),
    ),
    orNull(
      grad(
        'lin',
        'lin',
        node(() => new GradLin(), [linear('ang', 'angle', number), linear('scaled', 'scale', flag)]),
      ),
    ),
    orNull(
      grad(
        'path',
        'path',
        node(
          () => new GradPath(),
          [path('path', 'path', words(GradPathKind)), orNull(path('fillToRect', 'rect', rectangle))],
        ),
      ),
    ),
    grad('rotWithShape', 'rotateWithShape', flag),
  ],
);

/** The fill of a picture, also that of a picture object. */
export const blipFill: NodeCodec<CBlipFill> = node(
  () => new CBlipFill(),
  [
    picture(
      'blip',
      'Effects',
      later(() => effectList),
    ),
    picture('srcRect', 'srcRect', rectangle),
    orNull(
      picture(
        'tile',
        'tile',
        node(
          () => new CBlipFillTile(),
          [
            tile('algn', 'algn', words(c_oKweRectAlignType)),
            ...(['flip', 'sx', 'sy', 'tx', 'ty'] as const).map((name) => tile(name, name, number)),
          ],
        ),
      ),
    ),
    orNull(
      picture(
        'stretch',
        'stretch',
        node(() => new CBlipFillStretch(), [stretch('fillRect', 'fillRect', rectangle)]),
      ),
    ),
    picture('rotWithShape', 'rotWithShape', flag),
    picture('rasterImageId', 'RasterImageId', pictureId),
  ],
  { type: 'blipFill' },
);

export const patternFill = node(
  () => new CPattFill(),
  [
    pattern('fgClr', 'fgClr', colorNode),
    pattern('bgClr', 'bgClr', colorNode),
    pattern('prst', 'ftype', places(patternNames)),
  ],
);

/**
 * These words choose the codec on reading, so they must match the keys of the union below. They
 * are not the same as those of "fillType": a picture is "blipFill" here and "blip" there.
 */
const innerNames: Readonly<Record<number, string>> = {
  [c_oKweFill.FILL_TYPE_SOLID]: 'solid',
  [c_oKweFill.FILL_TYPE_BLIP]: 'blipFill',
  [c_oKweFill.FILL_TYPE_NOFILL]: 'noFill',
  [c_oKweFill.FILL_TYPE_GRAD]: 'gradFill',
  [c_oKweFill.FILL_TYPE_PATT]: 'pattFill',
  [c_oKweFill.FILL_TYPE_GRP]: 'grp',
};
/**
 * "noFill" and "grp" have no rows: the type word is all there is to say about them.
 */
const innerFill = union<FillKind>(
  {
    solid: node(() => new CSolidFill(), [solid('color', 'color', colorNode)]),
    blipFill,
    noFill: node(() => new CNoFill(), []),
    gradFill: gradient,
    pattFill: patternFill,
    grp: node(() => new CGrpFill(), []),
  },
  ({ type }) => innerNames[type],
);

const kindNames: Readonly<Record<number, string>> = {
  [c_oKweFill.FILL_TYPE_NONE]: 'none',
  [c_oKweFill.FILL_TYPE_BLIP]: 'blip',
  [c_oKweFill.FILL_TYPE_NOFILL]: 'noFill',
  [c_oKweFill.FILL_TYPE_SOLID]: 'solid',
  [c_oKweFill.FILL_TYPE_GRAD]: 'grad',
  [c_oKweFill.FILL_TYPE_PATT]: 'patt',
  [c_oKweFill.FILL_TYPE_GRP]: 'grp',
};

/** A fill of any kind. What it is follows from what it holds: "fillType" is for those who read along. */
export const fillNode: Codec<CUniFill> = {
  // A fill without an inner record is written with null. Opacity is compared with null and
  // undefined, not tested for truth, so that 0 is written too; when it is not set, the spread adds
  // no key.
  write: (fill, writer) => ({
    fill: (fill.fill && innerFill.write(fill.fill, writer)) ?? null,
    ...(fill.transparent !== undefined && fill.transparent !== null && { transparent: fill.transparent }),
    type: 'fill',
    fillType: kindNames[fill.type],
  }),
  read(json, reader) {
    // No object means no fill record, whereas an empty object gives a CUniFill with nothing in it.
    if (!isObject(json)) return undefined;
    const { fill, transparent } = objectOf(json);
    const result = new CUniFill();
    // The kind comes from the inner record's own word; "type" and "fillType" are not looked at, so
    // changing "fillType" alone has no effect.
    const inner = innerFill.read(fill, reader);
    if (inner) result.setFill(inner);
    const opacity = number.read(transparent, reader);
    // The test is against undefined so that an opacity of 0 is set as well.
    if (opacity !== undefined) result.setTransparent(opacity);
    return result;
  },
};

// Effects of drawings and pictures

const { c_oKweBlendModeType: Blend } = drawing;
export const blendModes = words({
  darken: Blend.Darken,
  lighten: Blend.Lighten,
  mult: Blend.Mult,
  over: Blend.Over,
  screen: Blend.Screen,
});

/** The words of the kinds of effects, from the names of their numbers: `EFFECT_TYPE_ALPHAMODFIX` is "alphamodfix". */
const prefix = 'EFFECT_TYPE_';
/**
 * The module also exports tables and names, hence the check for a number. Renaming a constant
 * changes the word in the JSON.
 */
const effectKinds = new Map(
  Object.entries(drawing).flatMap(([name, value]) =>
    name.startsWith(prefix) && typeof value === 'number'
      ? [[name.slice(prefix.length).toLowerCase(), value] as const]
      : [],
  ),
);
/**
 * Searches the table backwards, by value. A code that is not in it gives undefined, and the kind
 * is then lost once the JSON becomes text.
 */
const kindOf = (type: number): string | undefined => [...effectKinds].find(([, value]) => value === type)?.[0];

type Field = Codec<unknown>;
/** What holds more than a number, a word or a yes. */
const effectFields: Readonly<Record<string, Field | undefined>> = {
  color: colorNode,
  clrFrom: colorNode,
  clrTo: colorNode,
  colors: list(colorNode),
  fill: later(() => fillNode),
  blend: blendModes,
  cont: later(() => effectNode),
  effectList: later(() => effectList),
};
/**
 * The fallback for fields that are not listed above. Writing passes the value through unchanged.
 */
const plain: Field = {
  write: (value) => value,
  // Tries the codecs in this order and keeps the first result that is not undefined. Comparing
  // with undefined matters, since false and 0 are valid results.
  read: (json) => [flag, number, text].map((codec) => codec.read(json, null)).find((value) => value !== undefined),
};

/**
 * CBaseEffect doesn't declare the code table in its type, hence the cast. An effect must have one,
 * because both directions walk its fields.
 */
const fieldsOf = (effect: CBaseEffect): RecordCode['fields'] =>
  (effect as unknown as { readonly code: RecordCode }).code.fields;

/** An effect of any kind: its record has the words of files already. */
export const effectNode: Codec<CBaseEffect> = {
  write(effect, writer) {
    const json: Record<string, unknown> = { kind: kindOf(effect.Type) };
    for (const [name] of fieldsOf(effect)) {
      const value = (effect as unknown as Record<string, unknown>)[name];
      // Unset fields get no key, and reading then leaves what createEffect put there. The field's
      // own name picks the codec, so a field called "color" is treated as a colour in whatever
      // effect it occurs.
      if (value !== undefined && value !== null) json[name] = (effectFields[name] ?? plain).write(value, writer);
    }
    return json;
  },
  read(json, reader) {
    const given = objectOf(json);
    // A missing or unknown kind is looked up as EFFECT_TYPE_NONE, and the effect is given up if
    // createEffect makes nothing of that.
    const effect = createEffect(effectKinds.get(String(given['kind'])) ?? drawing.EFFECT_TYPE_NONE);
    if (!effect) return undefined;
    // The new record's fields lead the way, not the keys of the JSON, so keys that the effect
    // doesn't know are ignored.
    for (const [name] of fieldsOf(effect)) {
      const value = (effectFields[name] ?? plain).read(given[name], reader);
      if (value !== undefined) Object.assign(effect, { [name]: value });
    }
    return effect;
  },
};
export const effectList = list(effectNode);

const slots = ['blur', 'fillOverlay', 'glow', 'innerShdw', 'outerShdw', 'prstShdw', 'reflection', 'softEdge'] as const;
const slot = rowsOf<CEffectLst>();
/**
 * The cast concerns types alone: what gets built depends on the kind in the JSON, not on the name
 * of the slot.
 */
export const effectLst = node(
  () => new CEffectLst(),
  slots.map((name) => slot(name, name, effectNode as Codec<NonNullable<CEffectLst[typeof name]>>)),
);

const property = rowsOf<CEffectProperties>();
/** The effects of shape properties, which have both keys there. */
export const effectRows = [
  property('effectDag', 'EffectDag', effectNode as Codec<CEffectContainer>),
  property('effectLst', 'EffectLst', effectLst),
];
/**
 * Uses the same rows that are exported above, so effects look alike in a record of their own and
 * among shape properties.
 */
export const effectProperties = node(() => new CEffectProperties(), effectRows);
