/*
 * Sets out in tables how effects on pictures and drawings are read from and written to binary
 * records. An entry pairs a table with the Type number of its effect class, and pictureEffect uses
 * that number to find the table for a record or an effect. Containers list effects of any kind,
 * and some effects hold a container, so reading and writing call themselves again through
 * anyEffect. A drawing's own effects come instead as a list with fixed places or as one container,
 * and effectProperties decides between the two.
 */
import type { CBaseEffect } from '../../format/effects/CBaseEffect.ts';
import { CEffectLst } from '../../format/effects/CEffectLst.ts';
import { CEffectProperties } from '../../format/effects/CEffectProperties.ts';
import {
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
  CEffectContainer,
  CEffectElement,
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
} from '../../format/effects/effects.ts';
import type { CUniFill } from '../../format/fills/CUniFill.ts';
import { uniColor } from './colorRecords.ts';
import {
  type AttributeField,
  arrayOf,
  byte,
  type ChildField,
  child,
  DrawingRecord,
  flag,
  int32,
  oneOf,
  type RecordForm,
  text,
  within,
} from './DrawingRecord.ts';

/** Pictures hold effects, so that fills lie above them. */
const fill: RecordForm<CUniFill> = {
  // Goes through the reader's method, since an import of uniFill would close a circle:
  // fillRecords.ts imports pictureEffect from here and needs it while its own tables are built.
  read: (reader) => reader.ReadUniFill(),
  write: (writer, value) => writer.WriteUniFill(value),
};

/** Containers hold effects of every kind. */
const anyEffect: RecordForm<CBaseEffect> = {
  // pictureEffect is built further down from tables that already need this form, so its name may
  // only be looked up at the time of a call. Passing it on directly would fail while the module
  // loads.
  read: (reader) => pictureEffect.read(reader),
  write: (writer, effect) => pictureEffect.write(writer, effect),
};

/** The record of an effect, whose type is the number of its kind. */
interface EffectRecord<T extends CBaseEffect> {
  /**
   * Serves as the key in pictureEffect and, for the effects in effectList, also as the type of the
   * inner record.
   */
  readonly type: number;
  readonly form: DrawingRecord<T>;
}
/**
 * Takes the number from the prototype, so that no effect has to be made to learn it. Type must
 * therefore stay on the prototype: as a field of instances it would be undefined here.
 */
const effect = <T extends CBaseEffect>(
  Class: new () => T,
  attributes: readonly AttributeField<T>[],
  children: readonly ChildField<T>[] = [],
): EffectRecord<T> => ({
  type: (Class.prototype as T).Type,
  form: new DrawingRecord<T>(() => new Class(), attributes, children),
});

/**
 * In these tables the number is the place in the file and the text is the property that it fills.
 * Changing a number makes existing files read differently. The effects with a name of their own
 * are used twice, in records and in effectList.
 */
const blur = effect(CBlur, [int32(0, 'rad'), flag(1, 'grow')]);
const fillOverlay = effect(CFillOverlay, [byte(0, 'blend')], [child(0, 'fill', fill)]);
const glow = effect(CGlow, [int32(0, 'rad')], [child(0, 'color', uniColor)]);
const innerShdw = effect(
  CInnerShdw,
  [int32(0, 'dir'), int32(1, 'dist'), int32(2, 'blurRad')],
  [child(0, 'color', uniColor)],
);
const outerShdw = effect(
  COuterShdw,
  [
    byte(0, 'algn'),
    int32(1, 'blurRad'),
    int32(2, 'dir'),
    int32(3, 'dist'),
    int32(4, 'kx'),
    int32(5, 'ky'),
    int32(6, 'sx'),
    int32(7, 'sy'),
    flag(8, 'rotWithShape'),
  ],
  [child(0, 'color', uniColor)],
);
const prstShdw = effect(CPrstShdw, [int32(0, 'dir'), int32(1, 'dist'), byte(2, 'prst')], [child(0, 'color', uniColor)]);
const reflection = effect(CReflection, [
  byte(0, 'algn'),
  int32(1, 'blurRad'),
  int32(2, 'stA'),
  int32(3, 'endA'),
  int32(4, 'stPos'),
  int32(5, 'endPos'),
  int32(6, 'dir'),
  int32(7, 'fadeDir'),
  int32(8, 'dist'),
  int32(9, 'kx'),
  int32(10, 'ky'),
  int32(11, 'sx'),
  int32(12, 'sy'),
  flag(13, 'rotWithShape'),
]);
const softEdge = effect(CSoftEdge, [int32(0, 'rad')]);

export const effectContainer = effect(
  CEffectContainer,
  [text(0, 'name'), byte(1, 'type')],
  [child(0, 'effectList', arrayOf(anyEffect, 1))],
);

/** The container that an effect works on. */
const content = <T extends CAlphaMod | CBlend>(): ChildField<T> =>
  child<CAlphaMod | CBlend, CEffectContainer>(0, 'cont', effectContainer.form) as ChildField<T>;

/**
 * A kind that is not listed here has no form in pictureEffect. Their order is free, but two
 * entries with the same Type would leave only the later one in the lookup.
 */
const records = [
  blur,
  fillOverlay,
  glow,
  innerShdw,
  outerShdw,
  prstShdw,
  reflection,
  softEdge,
  effectContainer,
  effect(CEffectElement, [text(0, 'ref')]),
  effect(CAlphaBiLevel, [int32(0, 'tresh')]),
  effect(CAlphaCeiling, []),
  effect(CAlphaFloor, []),
  effect(CAlphaInv, [], [child(0, 'color', uniColor)]),
  effect(CAlphaMod, [], [content()]),
  effect(CAlphaModFix, [int32(0, 'amt')]),
  effect(CAlphaOutset, [int32(0, 'rad')]),
  effect(CAlphaRepl, [int32(0, 'a')]),
  effect(CBiLevel, [int32(0, 'thresh')]),
  effect(CBlend, [byte(0, 'blend')], [content()]),
  effect(CClrChange, [flag(0, 'useA')], [child(0, 'clrFrom', uniColor), child(1, 'clrTo', uniColor)]),
  effect(CClrRepl, [], [child(0, 'color', uniColor)]),
  effect(
    CDuotone,
    [],
    [
      {
        types: [0],
        // The colours share type 0 and differ only by order, so each record appends one. A colour
        // that reads as nothing is skipped, and the next one takes its place.
        read(reader, { colors }) {
          const color = uniColor.read(reader);
          if (color) colors.push(color);
        },
        write(writer, { colors }) {
          // Writes one record of type 0 for each colour in turn, which keeps the order that
          // reading depends on.
          for (const color of colors) writer.WriteRecord1(0, color, () => uniColor.write(writer, color));
        },
      },
    ],
  ),
  effect(CFillEffect, [], [child(0, 'fill', fill)]),
  effect(CGrayscl, []),
  effect(CHslEffect, [int32(0, 'h'), int32(1, 's'), int32(2, 'l')]),
  effect(CLumEffect, [int32(0, 'bright'), int32(1, 'contrast')]),
  effect(CRelOff, [int32(0, 'tx'), int32(1, 'ty')]),
  effect(CTintEffect, [int32(0, 'amt'), int32(1, 'hue')]),
  effect(CXfrmEffect, [int32(0, 'kx'), int32(1, 'ky'), int32(2, 'sx'), int32(3, 'sy'), int32(4, 'tx'), int32(5, 'ty')]),
];

/** An effect of any kind in a record around it. */
export const pictureEffect: RecordForm<CBaseEffect> = oneOf(
  Object.fromEntries(records.map(({ type, form }) => [type, form as unknown as RecordForm<CBaseEffect>])),
  ({ Type }) => Type,
);

/** The effects of a drawing: each has a place of its own, which tells its kind. */
const slot = <T extends CBaseEffect>({ type, form }: EffectRecord<T>): RecordForm<T> => within(type, form);
/**
 * Two numbers frame an effect here: the place from this table, such as 2 for a glow, and inside it
 * the Type of its class. Both have to stay as they are for files to be read.
 */
export const effectList = new DrawingRecord<CEffectLst>(() => new CEffectLst(), null, [
  child(0, 'blur', slot(blur)),
  child(1, 'fillOverlay', slot(fillOverlay)),
  child(2, 'glow', slot(glow)),
  child(3, 'innerShdw', slot(innerShdw)),
  child(4, 'outerShdw', slot(outerShdw)),
  child(5, 'prstShdw', slot(prstShdw)),
  child(6, 'reflection', slot(reflection)),
  child(7, 'softEdge', slot(softEdge)),
]);

/**
 * Must differ from the container's type, because both are keys of the same object below and the
 * container would replace the list.
 */
const listType = 1;
const listOrContainer = oneOf<CEffectLst | CEffectContainer>(
  { [listType]: effectList as never, [effectContainer.type]: effectContainer.form as never },
  (effects) => (effects instanceof CEffectLst ? listType : effects.Type),
);

/** All effects of a drawing, as a list or as a container. */
export const effectProperties: RecordForm<CEffectProperties> = {
  read(reader) {
    const effects = listOrContainer.read(reader);
    // Without effects the caller gets null instead of properties with two empty fields.
    if (!effects) return null;
    const properties = new CEffectProperties();
    if (effects instanceof CEffectLst) properties.EffectLst = effects;
    else properties.EffectDag = effects;
    return properties;
  },
  write(writer, { EffectLst, EffectDag }) {
    // The list goes first: a container is written only where there is no list, and with neither
    // nothing is written.
    const effects = EffectLst ?? EffectDag;
    if (effects) listOrContainer.write(writer, effects);
  },
};
