/*
 * Describes how the style, outline, transform, effects and text settings of a shape go to JSON and
 * back, mostly as tables that tie a key to a property and a codec. Small nodes serve as codecs in
 * larger ones, so `shapeProperties` leads through lines, fills and geometry down to single values.
 * The tables are built while the module loads, so a node has to stand above the one that uses it.
 * Where a key and a property don't match one to one, as for paired lengths and effects, a row with
 * its own `write` and `read` steps in.
 */
import {
  nHOTClip,
  nHOTOverflow,
  nTWTNone,
  nTWTSquare,
  nVertTTeaVert,
  nVertTThorz,
  nVertTTmongolianVert,
  nVertTTvert,
  nVertTTvert270,
  nVertTTwordArtVert,
  nVertTTwordArtVertRtl,
  nVOTClip,
  nVOTEllipsis,
  nVOTOverflow,
  text_fit_Auto,
  text_fit_No,
  text_fit_NormAuto,
  VERTICAL_ANCHOR_TYPE_BOTTOM,
  VERTICAL_ANCHOR_TYPE_CENTER,
  VERTICAL_ANCHOR_TYPE_DISTRIBUTED,
  VERTICAL_ANCHOR_TYPE_JUSTIFIED,
  VERTICAL_ANCHOR_TYPE_TOP,
} from '../../../common/base/codes/binary/presentationBinary.ts';
import {
  type c_oDashType,
  c_oKweLineAlign,
  c_oKweLineCap,
  c_oKweLineCompound,
  dashNames,
  LineEndSize,
  LineEndType,
  LineJoinType,
} from '../../../common/base/codes/drawing.ts';
import { CEffectProperties } from '../../../common/format/effects/CEffectProperties.ts';
import { CLn } from '../../../common/format/lines/CLn.ts';
import { EndArrow, LineJoin } from '../../../common/format/lines/lineParts.ts';
import { CShapeStyle } from '../../../common/format/shape/CShapeStyle.ts';
import { CSpPr } from '../../../common/format/shape/CSpPr.ts';
import { CXfrm } from '../../../common/format/shape/CXfrm.ts';
import { CBodyPr } from '../../../common/format/text/CBodyPr.ts';
import { CTextFit } from '../../../common/format/text/CTextFit.ts';
import { FontRef, StyleRef } from '../../../common/format/theme/StyleRef.ts';
import { type Codec, emu, flag, node, number, objectOf, type Row, rowsOf, words } from '../base/node.ts';
import { colorNode } from './colors.ts';
import { effectProperties, fillNode } from './fills.ts';
import { geometryNode } from './geometry.ts';

// References into the theme

const ref = rowsOf<StyleRef>();
export const styleRef = node(() => new StyleRef(), [ref('idx', 'idx', number), ref('color', 'Color', colorNode)]);
const font = rowsOf<FontRef>();
/**
 * For a font, `idx` is the word for a collection and not a plain number, so `styleRef` can't be
 * used for it.
 */
const fontCollections = words({ major: 0, minor: 1, none: 2 });
export const fontRef = node(
  () => new FontRef(),
  [font('idx', 'idx', fontCollections), font('color', 'Color', colorNode)],
);
const style = rowsOf<CShapeStyle>();
export const shapeStyle = node(
  () => new CShapeStyle(),
  [
    style('lnRef', 'lnRef', styleRef),
    style('fillRef', 'fillRef', styleRef),
    style('effectRef', 'effectRef', styleRef),
    style('fontRef', 'fontRef', fontRef),
  ],
);

// Lines

/** A dash that has no word travels as its number. */
const dash: Codec<number> = {
  // Only the first eleven names are used for writing: codes 0 to 10 become words where the list
  // has them, and 11 goes out as the number 11.
  write: (code) => dashNames.slice(0, 11)[code] ?? code,
  read(json) {
    // Words are looked up in the whole list, not just in its first eleven. An unknown word gives
    // -1 and an unreadable number NaN, and the check below turns both into `undefined`.
    const code = typeof json === 'string' ? dashNames.indexOf(json as keyof typeof c_oDashType) : Number(json);
    return Number.isInteger(code) && code >= 0 ? code : undefined;
  },
};
/** Anything but the one word is the other alignment. */
const lineAlign: Codec<number> = {
  write: (value) => (value === c_oKweLineAlign.ctr ? 'ctr' : 'in'),
  read: (json) => (json === 'ctr' ? c_oKweLineAlign.ctr : c_oKweLineAlign.in),
};
const join = rowsOf<LineJoin>();
const joins = words({
  round: LineJoinType.Round,
  bevel: LineJoinType.Bevel,
  miter: LineJoinType.Miter,
  empty: LineJoinType.Empty,
}) as Codec<number>;
const end = rowsOf<EndArrow>();
/**
 * Length and width of a line end share these words.
 */
const sizes = words({ lg: LineEndSize.Large, med: LineEndSize.Mid, sm: LineEndSize.Small }, null) as Codec<number>;
const lineEnd = node(
  () => new EndArrow(),
  [
    end(
      'type',
      'type',
      words(
        {
          none: LineEndType.None,
          arrow: LineEndType.Arrow,
          diamond: LineEndType.Diamond,
          oval: LineEndType.Oval,
          stealth: LineEndType.Stealth,
          triangle: LineEndType.Triangle,
        },
        null,
      ) as Codec<number>,
    ),
    end('len', 'len', sizes),
    end('w', 'w', sizes),
  ],
);
const line = rowsOf<CLn>();
/**
 * The width `w` travels as the plain number that the line holds, unlike the lengths of a
 * transform, which `emu` converts.
 */
export const lineNode = node(
  () => new CLn(),
  [
    line('fill', 'Fill', fillNode),
    line(
      'lineJoin',
      'Join',
      node(() => new LineJoin(), [join('type', 'type', joins), join('lim', 'limit', number)]),
    ),
    line('algn', 'algn', lineAlign),
    line('cap', 'cap', words(c_oKweLineCap) as Codec<number>),
    line('cmpd', 'cmpd', words(c_oKweLineCompound) as Codec<number>),
    line('w', 'w', number),
    line('headEnd', 'headEnd', lineEnd),
    line('tailEnd', 'tailEnd', lineEnd),
    line('prstDash', 'prstDash', dash),
  ],
  { type: 'stroke' },
);

// Place and size

/** Two lengths that stand together. */
const pair = (key: string, parts: Readonly<Record<string, 'offX' | 'offY' | 'extX' | 'extY'>>): Row<CXfrm> => ({
  key,
  // Two properties go out under one key. The test before the conversion lets null stay null, so a
  // width without a height gives an object whose `cy` is null, and 0 stays 0.
  write: (from) =>
    Object.fromEntries(Object.entries(parts).map(([part, name]) => [part, from[name] && emu.write(from[name], null)])),
  // Each half is read by itself: `{ cx: … }` alone sets the width and leaves the height as it was.
  // The names are told apart because each property has its own setter.
  read(json, into) {
    for (const [part, name] of Object.entries(parts)) {
      const value = emu.read(objectOf(json)[part], null);
      if (value === undefined) continue;
      if (name === 'offX') into.setOffX(value);
      else if (name === 'offY') into.setOffY(value);
      else if (name === 'extX') into.setExtX(value);
      else into.setExtY(value);
    }
  },
});
const xfrm = rowsOf<CXfrm>();
/**
 * Offset and size stand in pairs, while the four values for the children have a flat key each,
 * named like the property.
 */
export const transform = node(
  () => new CXfrm(),
  [
    pair('ext', { cx: 'extX', cy: 'extY' }),
    pair('off', { x: 'offX', y: 'offY' }),
    xfrm('flipH', 'flipH', flag),
    xfrm('flipV', 'flipV', flag),
    xfrm('rot', 'rot', number),
    ...(['chOffX', 'chOffY', 'chExtX', 'chExtY'] as const).map((name) => xfrm(name, name, emu)),
  ],
);

const spPr = rowsOf<CSpPr>();
type EffectKey = 'effectDag' | 'effectLst';
/** One of the two keys of effects that stand among the other keys of their owner. */
export const effectsOf = <T extends object>(
  key: EffectKey,
  get: (owner: T) => CEffectProperties | null | undefined,
  set: (owner: T, effects: CEffectProperties) => void,
): Row<T> => ({
  key,
  write(from, writer) {
    const own = get(from);
    // Writing the effects gives one object for both keys, and each row takes only its own from it.
    // The owner thus gets `effectDag` and `effectLst` as separate keys.
    return own ? objectOf(effectProperties.write(own, writer))[key] : undefined;
  },
  // Both keys feed the same effects object. Filling a duplicate of what the owner has already lets
  // the second key add to the first; starting anew each time would lose the effects read before.
  read: (json, into, reader) =>
    set(into, effectProperties.fill({ [key]: json }, get(into)?.createDuplicate() ?? new CEffectProperties(), reader)),
});
/**
 * Binds the general row to `effectProps` of a shape. Other owners can use `effectsOf` with their
 * own getter and setter.
 */
const effects = (key: EffectKey): Row<CSpPr> =>
  effectsOf(
    key,
    ({ effectProps }) => effectProps,
    (owner, value) => owner.setEffectProps(value),
  );
export const shapeProperties = node(
  () => new CSpPr(),
  [
    spPr('custGeom', 'geometry', geometryNode),
    effects('effectDag'),
    effects('effectLst'),
    spPr('ln', 'ln', lineNode),
    spPr('fill', 'Fill', fillNode),
    {
      ...spPr('xfrm', 'xfrm', transform),
      // Only the reading differs from the usual row: the frame is also told which properties it
      // belongs to. If there is no readable frame, the owner keeps its `xfrm`.
      read(json, into, reader) {
        const frame = transform.read(json, reader);
        if (!frame) return;
        into.setXfrm(frame);
        frame.setParent(into);
      },
    },
    spPr('bwMode', 'bwMode', number),
  ],
);

// How a text stands in its shape

const fitting = rowsOf<CTextFit>();
/**
 * The two numbers are read whatever the `type` is; nothing here ties them to one kind of fitting.
 */
export const textFit = node(
  () => new CTextFit(),
  [
    fitting('type', 'type', words({ noAutoFit: text_fit_No, autoFit: text_fit_Auto, normAutoFit: text_fit_NormAuto })),
    fitting('fontScale', 'fontScale', number),
    fitting('lnSpcReduction', 'lnSpcReduction', number),
  ],
);
const body = rowsOf<CBodyPr>();
/**
 * This table is for the vertical direction only. The horizontal one has codes of its own and no
 * `ellipsis`, so the two can't share a table.
 */
const overflow = words({ clip: nVOTClip, ellipsis: nVOTEllipsis, overflow: nVOTOverflow });
/**
 * Insets and the space between columns are lengths and go through `emu`, whereas `rot`, `numCol`
 * and `flatTx` are plain numbers. The warp of the text uses the same geometry node as the outline
 * of a shape.
 */
export const bodyProperties = node(
  () => new CBodyPr(),
  [
    body(
      'anchor',
      'anchor',
      words({
        b: VERTICAL_ANCHOR_TYPE_BOTTOM,
        ctr: VERTICAL_ANCHOR_TYPE_CENTER,
        dist: VERTICAL_ANCHOR_TYPE_DISTRIBUTED,
        just: VERTICAL_ANCHOR_TYPE_JUSTIFIED,
        t: VERTICAL_ANCHOR_TYPE_TOP,
      }),
    ),
    body(
      'vert',
      'vert',
      words({
        eaVert: nVertTTeaVert,
        horz: nVertTThorz,
        mongolianVert: nVertTTmongolianVert,
        vert: nVertTTvert,
        vert270: nVertTTvert270,
        wordArtVert: nVertTTwordArtVert,
        wordArtVertRtl: nVertTTwordArtVertRtl,
      }),
    ),
    body('wrap', 'wrap', words({ none: nTWTNone, square: nTWTSquare })),
    body('vertOverflow', 'vertOverflow', overflow),
    body('horzOverflow', 'horzOverflow', words({ clip: nHOTClip, overflow: nHOTOverflow })),
    body('rot', 'rot', number),
    body('numCol', 'numCol', number),
    body('flatTx', 'flatTx', number),
    ...(['lIns', 'tIns', 'rIns', 'bIns', 'spcCol'] as const).map((name) => body(name, name, emu)),
    ...(
      [
        'anchorCtr',
        'compatLnSpc',
        'fontLines',
        'forceAA',
        'fromWordArt',
        'rtlCol',
        'spcFirstLastPara',
        'upright',
      ] as const
    ).map((name) => body(name, name, flag)),
    body('prstTxWarp', 'prstTxWarp', geometryNode),
    body('textFit', 'textFit', textFit),
  ],
);
