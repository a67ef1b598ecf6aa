import {
  BULLET_TYPE_BULLET_AUTONUM,
  BULLET_TYPE_BULLET_CHAR,
  BULLET_TYPE_BULLET_NONE,
  BULLET_TYPE_COLOR_CLR,
  BULLET_TYPE_SIZE_PCT,
  BULLET_TYPE_TYPEFACE_BUFONT,
} from '../../base/codes/bullets.ts';
import { g_image_loader } from '../../base/globals.ts';
import { methodsOf } from '../../base/methods.ts';
import { KweJsonConverter } from '../../base/namespaces.ts';
import type { CUniFill } from '../fills/CUniFill.ts';
import { CSolidFill } from '../fills/fillKinds.ts';
import { CorrectUniColor, CreateKweColor, CreateKweColorCustom, type kwe_CColor } from '../interface/kwe_CColor.ts';
import { CBulletColor, CBulletSize, CBulletTypeface } from './bulletParts.ts';
import type { CBullet } from './CBullet.ts';
import { CBulletType } from './CBulletType.ts';

/** What a bullet takes from the paragraph's first text. */
export interface FirstTextFormatting {
  readonly Unifill?: CUniFill | null;
  readonly FontFamily?: { readonly Name?: string | null } | null;
}

interface BulletJson {
  bulletType?: { buBlip?: { blip?: { fill?: { rasterImageId?: string } } } };
}

/** The writer of the JSON form, which lies in a layer above. */
interface JsonClasses {
  WriterToJSON: { prototype: { SerBullet(bullet: CBullet): BulletJson | undefined } };
}

/** A percentage of the text's size as files have it. */
const thousandths = 1000;

/** The kinds of lists that the interface knows. */
const numbered = 1;

/** What the list settings of the interface read and set. */
export const bulletInterface = methodsOf<CBullet>()({
  /** The colour that the bullet is shown in; without one of its own that of the paragraph's first text. */
  kwe_getColor(): kwe_CColor {
    if (this.bulletColor) {
      const { UniColor } = this.bulletColor;
      return UniColor ? CreateKweColor(UniColor) : CreateKweColorCustom(0, 0, 0);
    }
    const unifill = this.FirstTextPr?.Unifill;
    if (!unifill) return CreateKweColorCustom(0, 0, 0);
    if (unifill.fill instanceof CSolidFill && unifill.fill.color) return CreateKweColor(unifill.fill.color);
    const { R, G, B } = unifill.getRGBAColor();
    return CreateKweColorCustom(R, G, B);
  },

  kwe_getFont(): string {
    const { type, typeface } = this.bulletTypeface ?? {};
    return (type === BULLET_TYPE_TYPEFACE_BUFONT && typeface) || this.FirstTextPr?.FontFamily?.Name || '';
  },

  /** The address of the bullet's picture. */
  getImageBulletURL(): string | null {
    const id = this.kwe_getImageId();
    return id ? g_image_loader.getFullImageSrc2(id) : null;
  },

  kwe_getImageId(): string | null {
    return this.bulletType?.Blip?.blip?.checkRasterImageId() ?? null;
  },

  /** The JSON form, in which a picture stands under its address. */
  kwe_getJsonBullet(): BulletJson | undefined {
    const { WriterToJSON } = KweJsonConverter as unknown as JsonClasses;
    const json = WriterToJSON.prototype.SerBullet(this);
    const url = this.getImageBulletURL();
    const picture = json?.bulletType?.buBlip?.blip?.fill;
    if (url && picture) picture.rasterImageId = url;
    return json;
  },

  kwe_fillBulletImage(url: string): void {
    this.fillBulletImage(url);
  },

  /** In per cent of the text's size. */
  kwe_putSize(size: number): void {
    this.bulletSize = new CBulletSize();
    this.bulletSize.type = BULLET_TYPE_SIZE_PCT;
    this.bulletSize.val = size * thousandths;
  },

  kwe_putColor(color: kwe_CColor): void {
    const own = new CBulletColor(BULLET_TYPE_COLOR_CLR);
    own.UniColor = CorrectUniColor(color, this.bulletColor?.UniColor) ?? undefined;
    this.bulletColor = own;
  },

  kwe_putFont(font: string): void {
    this.bulletTypeface = new CBulletTypeface();
    this.bulletTypeface.type = BULLET_TYPE_TYPEFACE_BUFONT;
    this.bulletTypeface.typeface = font;
  },

  kwe_putSymbol(character: string): void {
    this.bulletType ??= new CBulletType();
    this.bulletType.type = BULLET_TYPE_BULLET_CHAR;
    this.bulletType.Char = character;
    this.bulletType.AutoNumType = undefined;
  },

  /** Numbers in a scheme, a `numbering_presentationnumfrmt_` number; or, of the other kind of list and -1, no bullet. */
  kwe_putListType(kind: number, format: number): void {
    this.bulletType ??= new CBulletType();
    if (kind === numbered) {
      this.bulletType.type = BULLET_TYPE_BULLET_AUTONUM;
      this.bulletType.AutoNumType = format;
    } else if (format < 0) this.bulletType.type = BULLET_TYPE_BULLET_NONE;
  },

  kwe_putNumStartAt(start: number): void {
    this.bulletType ??= new CBulletType();
    this.bulletType.startAt = start;
  },

  /** Draws the bullet's picture into an element of the page, as large as it fits. */
  drawSquareImage(elementId: string): void {
    const element = document.getElementById(elementId);
    const image = g_image_loader.map_image_index[this.getImageBulletURL() ?? '']?.ready;
    if (!element || !image) return;
    const canvas = element.querySelector('canvas') ?? element.appendChild(document.createElement('canvas'));
    const { clientWidth, clientHeight } = element;
    canvas.style.cssText = 'display:block;width:100%;height:100%';
    canvas.width = Math.round(clientWidth * devicePixelRatio);
    canvas.height = Math.round(clientHeight * devicePixelRatio);
    const scale = Math.min(canvas.width / image.naturalWidth, canvas.height / image.naturalHeight);
    const width = image.naturalWidth * scale;
    const height = image.naturalHeight * scale;
    canvas.getContext('2d')?.drawImage(image, (canvas.width - width) / 2, (canvas.height - height) / 2, width, height);
  },
});
