import {
  RECT_ALIGN_BL,
  RECT_ALIGN_BR,
  RECT_ALIGN_CTR,
  RECT_ALIGN_L,
  RECT_ALIGN_R,
  RECT_ALIGN_T,
  RECT_ALIGN_TL,
  RECT_ALIGN_TR,
} from '../../base/codes/drawing.ts';
import { g_dKoef_mm_to_emu } from '../../base/units.ts';
import { CColorModifiers } from '../colors/CColorModifiers.ts';
import { CreateUniColorRGB } from '../colors/CUniColor.ts';
import { CorrectUniColor, CreateKweColor, type kwe_CColor } from '../interface/kwe_CColor.ts';
import { COuterShdw } from './effects.ts';

const degree = 60_000;
const percent = 1000;
const whole = 100 * percent;

/** Where a preset shadow is held, and the angle at which it falls. */
const presets: Readonly<Record<string, { algn?: number; dir?: number }>> = {
  l: { algn: RECT_ALIGN_L },
  t: { algn: RECT_ALIGN_T, dir: 90 * degree },
  r: { algn: RECT_ALIGN_R, dir: 180 * degree },
  b: { dir: 270 * degree },
  tl: { algn: RECT_ALIGN_TL, dir: 45 * degree },
  tr: { algn: RECT_ALIGN_TR, dir: 135 * degree },
  bl: { algn: RECT_ALIGN_BL, dir: 315 * degree },
  br: { algn: RECT_ALIGN_BR, dir: 225 * degree },
  ctr: { algn: RECT_ALIGN_CTR },
};

/** The shadow of the selected drawings, as the interface shows and sets it. */
export class kwe_CShadowProperty extends COuterShdw {
  /** How it began, where it stands for the different shadows of several drawings. */
  private former: kwe_CShadowProperty | null = null;

  private static from(shadow: COuterShdw): kwe_CShadowProperty {
    return Object.assign(new kwe_CShadowProperty(), shadow.createDuplicate());
  }

  /** Several drawings have different shadows: each keeps its own, but for what is changed here from now on. */
  standForMany(): void {
    this.former = kwe_CShadowProperty.from(this);
  }

  /** What becomes of a drawing's shadow. One without gets none by a change of the others. */
  appliedTo(own: COuterShdw | null): COuterShdw | null {
    const { former } = this;
    if (!former) return this;
    if (!own) return former.IsIdentical(this) ? this : null;
    const shadow = kwe_CShadowProperty.from(own);
    if (this.getSize() !== former.getSize()) shadow.putSize(this.getSize());
    if (this.getAngle() !== former.getAngle()) shadow.putAngle(this.getAngle());
    if (this.getDistance() !== former.getDistance()) shadow.putDistance(this.getDistance());
    const isAsClear = this.getTransparency() === former.getTransparency();
    const transparency = (isAsClear ? shadow : this).getTransparency();
    const asClear = kwe_CShadowProperty.from(former);
    asClear.putTransparency(this.getTransparency());
    const isRecolored = !asClear.color?.IsIdentical(this.color);
    if (isRecolored) shadow.setColor(this.color);
    if (isRecolored || !isAsClear) shadow.putTransparency(transparency);
    return shadow;
  }

  /** A soft, half transparent black shadow, three points away. */
  setDefault(): void {
    const color = CreateUniColorRGB(0, 0, 0);
    color.Mods = new CColorModifiers();
    color.Mods.addMod('alpha', 40_000);
    this.setColor(color);
    this.setBlurRad(50_800);
    this.setDist(38_100);
    this.setDir(null);
    this.setAlgn(null);
    this.setSx(null);
    this.setSy(null);
    this.setKx(null);
    this.setKy(null);
    this.setRotWithShape(false);
  }

  /** One of the nine preset shadows; another name leaves the defaults. */
  putPreset(name: string): void {
    this.setDefault();
    if (!Object.hasOwn(presets, name)) return;
    const { algn, dir } = presets[name]!;
    this.setAlgn(algn ?? null);
    this.setDir(dir ?? null);
    if (name !== 'ctr') return;
    this.setSx(102_000);
    this.setSy(102_000);
    this.setDist(null);
  }

  // What people set: per cent, degrees and millimetres.

  getTransparency(): number {
    return (whole - (this.color?.Mods?.Mods.find(({ name }) => name === 'alpha')?.val ?? whole)) / percent;
  }
  putTransparency(transparency: number): void {
    const color = this.color?.createDuplicate() ?? CreateUniColorRGB(0, 0, 0);
    const mods = new CColorModifiers();
    mods.Mods = (color.Mods?.Mods ?? []).filter(({ name }) => name !== 'alpha');
    mods.addMod('alpha', Math.round(whole - transparency * percent));
    color.Mods = mods;
    this.setColor(color);
  }

  getShownColor(): kwe_CColor {
    return CreateKweColor(this.color);
  }
  /** The new colour lets as much through as the one before. */
  putColor(color: kwe_CColor, editorId?: number): void {
    const transparency = this.getTransparency();
    this.setColor(CorrectUniColor(color, this.color, editorId));
    this.putTransparency(transparency);
  }

  getSize(): number {
    return (this.sx ?? whole) / percent;
  }
  putSize(size: number): void {
    // Height and width may differ, and most shadows say neither.
    if (size === this.getSize()) return;
    this.setSx(Math.round(size * percent));
    this.setSy(Math.round(size * percent));
  }

  getAngle(): number {
    return (this.dir ?? 0) / degree;
  }
  putAngle(angle: number): void {
    this.setDir(Math.round(angle * degree) % (360 * degree));
  }

  getDistance(): number {
    return (this.dist ?? 0) / g_dKoef_mm_to_emu;
  }
  putDistance(distance: number): void {
    this.setDist(Math.round(distance * g_dKoef_mm_to_emu));
  }
}
