/*
 * Defines a record class for each kind of effect, built by `effectRecord` from its type number and
 * a table of fields. The kinds in a table decide how a field is copied, compared, written and
 * read, so the classes need no code of their own. Loading the module also registers the classes by
 * number, which lets `effectList` make the right record from the number stored ahead of each
 * effect. Containers hold such lists and some effects hold containers, so effects can nest to any
 * depth.
 */
import {
  EFFECT_TYPE_ALPHABILEVEL,
  EFFECT_TYPE_ALPHACEILING,
  EFFECT_TYPE_ALPHAFLOOR,
  EFFECT_TYPE_ALPHAINV,
  EFFECT_TYPE_ALPHAMOD,
  EFFECT_TYPE_ALPHAMODFIX,
  EFFECT_TYPE_ALPHAOUTSET,
  EFFECT_TYPE_ALPHAREPL,
  EFFECT_TYPE_BILEVEL,
  EFFECT_TYPE_BLEND,
  EFFECT_TYPE_BLUR,
  EFFECT_TYPE_CLRCHANGE,
  EFFECT_TYPE_CLRREPL,
  EFFECT_TYPE_CONTAINER,
  EFFECT_TYPE_DUOTONE,
  EFFECT_TYPE_FILL,
  EFFECT_TYPE_FILLOVERLAY,
  EFFECT_TYPE_GLOW,
  EFFECT_TYPE_GRAYSCL,
  EFFECT_TYPE_HSL,
  EFFECT_TYPE_INNERSHDW,
  EFFECT_TYPE_LUM,
  EFFECT_TYPE_OUTERSHDW,
  EFFECT_TYPE_PRSTSHDW,
  EFFECT_TYPE_REFERENCE,
  EFFECT_TYPE_REFLECTION,
  EFFECT_TYPE_RELOFF,
  EFFECT_TYPE_SOFTEDGE,
  EFFECT_TYPE_TINT,
  EFFECT_TYPE_XFRM,
} from '../../base/codes/drawing.ts';
import { KweFormat } from '../../base/namespaces.ts';
import { bool, byte, given, list, long, nested, text } from '../../base/records/kinds.ts';
import type { FieldKind } from '../../base/records/record.ts';
import { uniColor } from '../colors/CUniColor.ts';
import type { CUniFill } from '../fills/CUniFill.ts';
import { effectList, effectRecord, registerEffects } from './CBaseEffect.ts';

// The effects of drawings and pictures. Lengths are in EMU, angles in 60000ths of a degree, percentages in thousandths.

/** Picture fills hold effects, so fills lie above them. */
const fill: FieldKind<CUniFill> = nested<CUniFill>(() => KweFormat.CUniFill);

/** Effects in order: one after another, or as a tree whose branches are blended. */
export class CEffectContainer extends effectRecord(EFFECT_TYPE_CONTAINER, {
  name: text,
  type: byte,
  effectList: given(effectList, () => []),
}) {}

/**
 * Has to stand above `CAlphaMod` and `CBlend`, whose tables use it while the module loads.
 */
export const effectContainer: FieldKind<CEffectContainer> = {
  ...nested<CEffectContainer>(() => CEffectContainer),
  read(reader) {
    // `Write_ToBinary` puts the type number ahead of the fields. The class is already known here,
    // so the number is dropped; left in place, it would be taken for the start of the fields.
    reader.GetLong();
    const value = new CEffectContainer();
    value.Read_FromBinary(reader);
    return value;
  },
};

/** The effects of a named container once more. */
export class CEffectElement extends effectRecord(EFFECT_TYPE_REFERENCE, { ref: text }) {}

/**
 * The field is `tresh` here but `thresh` in `CBiLevel`, so code that serves both has to use each
 * name as it stands.
 */
export class CAlphaBiLevel extends effectRecord(EFFECT_TYPE_ALPHABILEVEL, { tresh: long }) {}
/**
 * With no fields, the kind says everything. The class still needs its own number, by which it is
 * written and found again.
 */
export class CAlphaCeiling extends effectRecord(EFFECT_TYPE_ALPHACEILING, {}) {}
export class CAlphaFloor extends effectRecord(EFFECT_TYPE_ALPHAFLOOR, {}) {}
export class CAlphaInv extends effectRecord(EFFECT_TYPE_ALPHAINV, { color: uniColor }) {}
/**
 * The container is a single field, not a list, so its type number is read and dropped by
 * `effectContainer` and never looked up among the registered classes.
 */
export class CAlphaMod extends effectRecord(EFFECT_TYPE_ALPHAMOD, { cont: effectContainer }) {}
/** The opacity of a picture. */
export class CAlphaModFix extends effectRecord(EFFECT_TYPE_ALPHAMODFIX, { amt: long }) {}
export class CAlphaOutset extends effectRecord(EFFECT_TYPE_ALPHAOUTSET, { rad: long }) {}
export class CAlphaRepl extends effectRecord(EFFECT_TYPE_ALPHAREPL, { a: long }) {}
export class CBiLevel extends effectRecord(EFFECT_TYPE_BILEVEL, { thresh: long }) {}
export class CBlend extends effectRecord(EFFECT_TYPE_BLEND, { blend: byte, cont: effectContainer }) {}
/**
 * The radius is in EMU, 12700 to a point, so a blur of 4 points has a `rad` of 50800.
 */
export class CBlur extends effectRecord(EFFECT_TYPE_BLUR, { rad: long, grow: bool }) {}

/** Every pixel of one colour takes another; `useA` says whether its opacity counts too. */
export class CClrChange extends effectRecord(EFFECT_TYPE_CLRCHANGE, {
  clrFrom: uniColor,
  clrTo: uniColor,
  useA: bool,
}) {}

export class CClrRepl extends effectRecord(EFFECT_TYPE_CLRREPL, { color: uniColor }) {}
/**
 * The default list comes from a function, which makes a new array at each call instead of handing
 * out one shared array.
 */
export class CDuotone extends effectRecord(EFFECT_TYPE_DUOTONE, { colors: given(list(uniColor), () => []) }) {}
export class CFillEffect extends effectRecord(EFFECT_TYPE_FILL, { fill }) {}
export class CFillOverlay extends effectRecord(EFFECT_TYPE_FILLOVERLAY, { fill, blend: byte }) {}
export class CGlow extends effectRecord(EFFECT_TYPE_GLOW, { color: uniColor, rad: long }) {}
export class CGrayscl extends effectRecord(EFFECT_TYPE_GRAYSCL, {}) {}
export class CHslEffect extends effectRecord(EFFECT_TYPE_HSL, { h: long, s: long, l: long }) {}

/**
 * `dir` and `dist` together say where the shadow is moved: an angle, where 5400000 is 90 degrees,
 * and a length in EMU.
 */
export class CInnerShdw extends effectRecord(EFFECT_TYPE_INNERSHDW, {
  color: uniColor,
  dir: long,
  dist: long,
  blurRad: long,
}) {}

export class CLumEffect extends effectRecord(EFFECT_TYPE_LUM, { bright: long, contrast: long }) {}

/**
 * `kwe_CShadowProperty` extends this class and gives missing fields a meaning: no `sx` is full
 * size, no `dir` or `dist` is 0. A field without a value should therefore stay empty and not be
 * filled with a number, or `IsIdentical` would tell apart shadows that look the same.
 */
export class COuterShdw extends effectRecord(EFFECT_TYPE_OUTERSHDW, {
  color: uniColor,
  algn: byte,
  blurRad: long,
  dir: long,
  dist: long,
  kx: long,
  ky: long,
  sx: long,
  sy: long,
  rotWithShape: bool,
}) {}

/**
 * `prst` is a number in one byte. It has nothing to do with the preset names of
 * `kwe_CShadowProperty`, which fill in an outer shadow.
 */
export class CPrstShdw extends effectRecord(EFFECT_TYPE_PRSTSHDW, {
  color: uniColor,
  dir: long,
  dist: long,
  prst: byte,
}) {}

/**
 * `algn` is a long here but a byte in `COuterShdw`, so the two cannot share a field table without
 * changing what is stored.
 */
export class CReflection extends effectRecord(EFFECT_TYPE_REFLECTION, {
  algn: long,
  blurRad: long,
  stA: long,
  endA: long,
  stPos: long,
  endPos: long,
  dir: long,
  fadeDir: long,
  dist: long,
  kx: long,
  ky: long,
  rotWithShape: bool,
  sx: long,
  sy: long,
}) {}

export class CRelOff extends effectRecord(EFFECT_TYPE_RELOFF, { tx: long, ty: long }) {}
export class CSoftEdge extends effectRecord(EFFECT_TYPE_SOFTEDGE, { rad: long }) {}
export class CTintEffect extends effectRecord(EFFECT_TYPE_TINT, { amt: long, hue: long }) {}

export class CXfrmEffect extends effectRecord(EFFECT_TYPE_XFRM, {
  kx: long,
  ky: long,
  sx: long,
  sy: long,
  tx: long,
  ty: long,
}) {}

// Runs once, as the module loads. A class left out here can still be written, but `effectList`
// would stop at its number when reading and drop it with all effects after it. The order of the
// list does not matter as long as each number is unique; of two classes with the same number, the
// later would win.
registerEffects([
  CEffectContainer,
  CEffectElement,
  CAlphaBiLevel,
  CAlphaCeiling,
  CAlphaFloor,
  CAlphaInv,
  CAlphaMod,
  CAlphaModFix,
  CAlphaOutset,
  CAlphaRepl,
  CBiLevel,
  CBlend,
  CBlur,
  CClrChange,
  CClrRepl,
  CDuotone,
  CFillEffect,
  CFillOverlay,
  CGlow,
  CGrayscl,
  CHslEffect,
  CInnerShdw,
  CLumEffect,
  COuterShdw,
  CPrstShdw,
  CReflection,
  CRelOff,
  CSoftEdge,
  CTintEffect,
  CXfrmEffect,
]);
