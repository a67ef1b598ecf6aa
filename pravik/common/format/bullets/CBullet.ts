import {
  BULLET_TYPE_BULLET_BLIP,
  BULLET_TYPE_BULLET_CHAR,
  BULLET_TYPE_TYPEFACE_BUFONT,
} from '../../base/codes/bullets.ts';
import { addMethods, type MethodsIn } from '../../base/methods.ts';
import { local } from '../../base/records/kinds.ts';
import type { FieldKind } from '../../base/records/record.ts';
import { FontPickerByCharacter } from '../../fonts/selection/FontPickerByCharacter.ts';
import { formatRecord } from '../base/formatRecord.ts';
import { CreateBlipFillUniFillFromUrl } from '../fills/createFill.ts';
import { bulletInterface, type FirstTextFormatting } from './bulletInterface.ts';
import { bulletPart, CBuBlip, CBulletColor, CBulletSize, CBulletTypeface } from './bulletParts.ts';
import { bulletPictures } from './bulletPictures.ts';
import { CBulletType } from './CBulletType.ts';

type PlainParts = Partial<Record<'bulletColor' | 'bulletSize' | 'bulletTypeface', object | null>>;

/** A value that the copy carries on as it is. */
const carried: FieldKind<unknown> = {
  copy: (value) => value,
  isEqual: Object.is,
  write() {},
  read: () => undefined,
};

const groups = [bulletInterface, bulletPictures] as const;

export interface CBullet extends MethodsIn<typeof groups> {}

/** What stands in front of a paragraph of drawing text: what it is, and where its colour, size and font come from. */
export class CBullet extends formatRecord({
  bulletColor: bulletPart(() => CBulletColor),
  bulletSize: bulletPart(() => CBulletSize),
  bulletTypeface: bulletPart(() => CBulletTypeface),
  bulletType: bulletPart(() => CBulletType),
  Bullet: local(carried),
}) {
  /** The formatting of the paragraph's first text, on a bullet that the interface gets. */
  FirstTextPr: FirstTextFormatting | null = null;

  /** Takes colour, size and font from a plain object. What the bullet is stays. */
  Set_FromObject(plain: PlainParts | null | undefined): void {
    if (!plain) return;
    const take = <T extends { Set_FromObject(part: object): void }>(
      part: object | null | undefined,
      Class: new () => T,
    ): T | undefined => {
      if (!part) return undefined;
      const result = new Class();
      result.Set_FromObject(part);
      return result;
    };
    this.bulletColor = take(plain.bulletColor, CBulletColor);
    this.bulletSize = take(plain.bulletSize, CBulletSize);
    this.bulletTypeface = take(plain.bulletTypeface, CBulletTypeface);
  }

  isEqual(other: this | null | undefined): boolean {
    return this.IsIdentical(other);
  }

  /** Makes this a character in a font; without a font, in one that has the character. */
  fillBulletFromCharAndFont(character: string, font?: string | null): void {
    this.bulletType = new CBulletType();
    this.bulletType.type = BULLET_TYPE_BULLET_CHAR;
    this.bulletType.Char = character;
    this.bulletTypeface = new CBulletTypeface();
    this.bulletTypeface.type = BULLET_TYPE_TYPEFACE_BUFONT;
    this.bulletTypeface.typeface = font || FontPickerByCharacter.getFontBySymbol(character.codePointAt(0) ?? 0);
  }

  /** Makes this the picture of an address. */
  fillBulletImage(url: string): void {
    this.bulletType = new CBulletType();
    this.bulletType.type = BULLET_TYPE_BULLET_BLIP;
    this.bulletType.Blip = new CBuBlip();
    this.bulletType.Blip.setBlip(CreateBlipFillUniFillFromUrl(url));
  }

  /** Adds the bullet's own font to a map of font names. */
  Get_AllFontNames(fontNames: Record<string, unknown>): void {
    if (this.bulletTypeface?.typeface) fontNames[this.bulletTypeface.typeface] = true;
  }
}
addMethods(CBullet, groups);
