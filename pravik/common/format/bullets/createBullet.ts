/*
 * Builds a bullet in one of three ways: a character with its font, an explicit absence of a
 * bullet, or automatic numbering that keeps the requested kind as its scheme.
 */
import {
  BULLET_TYPE_BULLET_AUTONUM,
  BULLET_TYPE_BULLET_NONE,
  numbering_presentationnumfrmt_Char,
  numbering_presentationnumfrmt_None,
} from '../../base/codes/bullets.ts';
import { CBullet } from './CBullet.ts';
import { CBulletType } from './CBulletType.ts';

/** The bullet of a `numbering_presentationnumfrmt_` kind. Without a font, a character gets one that has it. */
export function createBullet(kind: number, character = '•', font: string | null = 'Arial'): CBullet {
  const bullet = new CBullet();
  // Character and font matter in this branch alone; the other kinds ignore both arguments.
  if (kind === numbering_presentationnumfrmt_Char) {
    bullet.fillBulletFromCharAndFont(character, font);
    return bullet;
  }
  bullet.bulletType = new CBulletType();
  bullet.bulletType.type =
    kind === numbering_presentationnumfrmt_None ? BULLET_TYPE_BULLET_NONE : BULLET_TYPE_BULLET_AUTONUM;
  if (kind !== numbering_presentationnumfrmt_None) bullet.bulletType.AutoNumType = kind;
  return bullet;
}
