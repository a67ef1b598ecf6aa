/*
 * Makes the wrapped bullets that scripts put before a drawing's paragraphs. Both makers pass a
 * partial type to `bulletOf`, which lays it over a new `CBulletType`, so whatever they leave out
 * keeps that class's default.
 */
import { BULLET_TYPE_BULLET_AUTONUM, BULLET_TYPE_BULLET_CHAR, BULLET_TYPE_BULLET_NONE } from '../base/codes/bullets.ts';
import { CBullet } from '../format/bullets/CBullet.ts';
import { CBulletType } from '../format/bullets/CBulletType.ts';
import { addWrapperMethods, Wrapper } from './wrapper.ts';

/** What a paragraph of a drawing begins with. */
export class ApiBullet extends Wrapper {
  constructor(readonly Bullet: CBullet) {
    super();
  }
}
// The table is empty, but registering is what lets `GetClassType` answer "bullet".
addWrapperMethods('ApiBullet', ApiBullet, 'bullet', {});

function bulletOf(values: Partial<CBulletType>): ApiBullet {
  const bullet = new CBullet();
  bullet.bulletType = Object.assign(new CBulletType(), values);
  return new ApiBullet(bullet);
}

/** The first letter of a text; none for an empty one. */
export const createBullet = (sign: string): ApiBullet =>
  bulletOf(sign ? { type: BULLET_TYPE_BULLET_CHAR, Char: [...sign][0]! } : { type: BULLET_TYPE_BULLET_NONE });

const numberings: Readonly<Record<string, number>> = {
  AlphaLcParenR: 1,
  AlphaLcPeriod: 2,
  AlphaUcParenR: 4,
  AlphaUcPeriod: 5,
  ArabicParenR: 11,
  ArabicPeriod: 12,
  RomanLcPeriod: 31,
  RomanUcPeriod: 34,
};

/**
 * An unknown kind still numbers, only without an `AutoNumType` of its own. A `startAt` of 0 is
 * kept, since just undefined leaves it out.
 */
export function createNumbering(kind: string, startAt: number | undefined): ApiBullet {
  if (kind === 'None') return bulletOf({ type: BULLET_TYPE_BULLET_NONE });
  return bulletOf({
    type: BULLET_TYPE_BULLET_AUTONUM,
    ...(Object.hasOwn(numberings, kind) && { AutoNumType: numberings[kind]! }),
    ...(startAt !== undefined && { startAt }),
  });
}
