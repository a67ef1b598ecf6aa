/*
 * Connects the stored bullet of drawing text with paragraph properties and with what is shown.
 * `drawingBullet` lets a record copy, compare, merge, write and read such a bullet by passing each
 * task to the bullet's own methods. `toPresentationBullet` turns the stored form into a new
 * CPresentationBullet, taking kind, typeface, colour and size each on its own. Whatever is missing
 * or of another type keeps the value that the constructor gave it.
 */
import {
  BULLET_TYPE_BULLET_AUTONUM,
  BULLET_TYPE_BULLET_BLIP,
  BULLET_TYPE_BULLET_CHAR,
  BULLET_TYPE_COLOR_CLR,
  BULLET_TYPE_SIZE_PCT,
  BULLET_TYPE_SIZE_PTS,
  BULLET_TYPE_SIZE_TX,
  BULLET_TYPE_TYPEFACE_BUFONT,
  numbering_presentationnumfrmt_ArabicPeriod,
  numbering_presentationnumfrmt_Blip,
  numbering_presentationnumfrmt_Char,
} from '../../base/codes/bullets.ts';
import type { CMemory } from '../../base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../base/memory/FT_Stream2.ts';
import { KweFormat } from '../../base/namespaces.ts';
import type { FieldKind } from '../../base/records/record.ts';
import type { ClrMap } from '../../format/colors/ClrMap.ts';
import type { CUniColor } from '../../format/colors/CUniColor.ts';
import type { CUniFill } from '../../format/fills/CUniFill.ts';
import { CreateUniFillByUniColorCopy } from '../../format/fills/createFill.ts';
import type { CTheme } from '../../format/theme/CTheme.ts';
import { CPresentationBullet } from './CPresentationBullet.ts';

type Maybe<T> = T | null | undefined;

/** The bullet of drawing text as it is stored, with what paragraph properties ask of it. */
export interface DrawingBullet {
  bulletColor?: Maybe<{ type?: Maybe<number>; UniColor?: Maybe<CUniColor> }>;
  bulletSize?: Maybe<{ type?: Maybe<number>; val?: Maybe<number> }>;
  bulletTypeface?: Maybe<{ type?: Maybe<number>; typeface?: Maybe<string> }>;
  bulletType?: Maybe<{
    type?: Maybe<number>;
    Char?: Maybe<string>;
    AutoNumType?: Maybe<number>;
    startAt?: Maybe<number>;
    Blip?: Maybe<{ blip?: Maybe<CUniFill> }>;
  }>;
  Get_AllFontNames?(names: object): void;
  /**
   * Changes the bullet it is called on; `overlay` below relies on that and returns the same
   * object.
   */
  merge(other: DrawingBullet): void;
  createDuplicate(): DrawingBullet;
  isEqual(other: DrawingBullet): boolean;
  Write_ToBinary(writer: CMemory): void;
  Read_FromBinary(reader: FT_Stream2): void;
}

/**
 * Describes only what is needed of the namespace, which the cast in `read` has to be told about.
 */
interface BulletClass {
  CBullet: new () => DrawingBullet;
}

export const drawingBullet: FieldKind<DrawingBullet> = {
  copy: (bullet) => bullet.createDuplicate(),
  isEqual: (first, second) => first.isEqual(second),
  // `own` is altered in place, so a caller that still needs the earlier bullet has to copy it
  // first.
  overlay(own, other) {
    own.merge(other);
    return own;
  },
  write: (writer, bullet) => bullet.Write_ToBinary(writer),
  read(reader) {
    // The class is looked up at the moment of reading, so CBullet must have been put in KweFormat
    // by then.
    const bullet = new (KweFormat as unknown as BulletClass).CBullet();
    bullet.Read_FromBinary(reader);
    return bullet;
  },
};

/** Sizes are stored in thousandths of a percent or in hundredths of a point. */
const wholeSize = 100_000;
/**
 * A size of 2400 in points becomes 24; a size of 75000 in percent becomes 0.75 of the whole.
 */
const hundredths = 100;

/** The bullet that a paragraph shows for a stored one. */
export function toPresentationBullet(
  stored: Maybe<DrawingBullet>,
  theme?: CTheme | null,
  colorMap?: ClrMap | null,
): CPresentationBullet {
  const bullet = new CPresentationBullet();
  // The empty object lets a missing bullet pass through all the steps below and come out as a
  // plain new one.
  const { bulletType, bulletTypeface, bulletColor, bulletSize } = stored ?? {};
  if (bulletType?.type === BULLET_TYPE_BULLET_CHAR) {
    bullet.m_nType = numbering_presentationnumfrmt_Char;
    bullet.m_sChar = bulletType.Char ?? null;
  } else if (bulletType?.type === BULLET_TYPE_BULLET_AUTONUM) {
    // Only a missing number type falls back to ArabicPeriod; a code of 0 would be kept, as `??`
    // replaces just null and undefined.
    bullet.m_nType = bulletType.AutoNumType ?? numbering_presentationnumfrmt_ArabicPeriod;
    bullet.m_nStartAt = bulletType.startAt ?? null;
  } else if (bulletType?.type === BULLET_TYPE_BULLET_BLIP) {
    bullet.m_nType = numbering_presentationnumfrmt_Blip;
    bullet.m_sSrc = bulletType.Blip?.blip?.checkRasterImageId() ?? null;
  }
  // An empty typeface does not count, and the font of the text stays in use.
  if (bulletTypeface?.type === BULLET_TYPE_TYPEFACE_BUFONT && bulletTypeface.typeface) {
    bullet.m_bFontTx = false;
    bullet.m_sFont = bulletTypeface.typeface;
  }
  if (bulletColor?.type === BULLET_TYPE_COLOR_CLR && bulletColor.UniColor) {
    bullet.m_bColorTx = false;
    bullet.Unifill = CreateUniFillByUniColorCopy(bulletColor.UniColor);
    // The colour has to be worked out from the theme and the map first, since `getRGBAColor` is
    // given neither.
    bullet.Unifill.check(theme, colorMap);
    const { R, G, B, A } = bullet.Unifill.getRGBAColor();
    bullet.m_oColor = { r: R, g: G, b: B, a: A };
  }
  // Turns null into undefined, so that one comparison covers both. A size of 0 still counts as
  // given.
  const size = bulletSize?.val ?? undefined;
  if (bulletSize?.type === BULLET_TYPE_SIZE_TX) bullet.m_bSizeTx = true;
  else if (bulletSize?.type === BULLET_TYPE_SIZE_PCT && size !== undefined) bullet.m_dSize = size / wholeSize;
  else if (bulletSize?.type === BULLET_TYPE_SIZE_PTS && size !== undefined) {
    bullet.m_bSizePct = false;
    bullet.m_dSize = size / hundredths;
  }
  return bullet;
}
