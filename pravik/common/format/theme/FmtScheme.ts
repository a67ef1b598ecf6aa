/*
 * Keeps a theme's numbered fills, lines and effect styles, and hands out fills by number as copies
 * with the placeholder colour filled in. List position is what gives a style its number, so
 * inserting or removing an entry renumbers those behind it. Effect styles read and write their own
 * child records and carry unknown ones along as raw bytes. Picture ids are collected and renamed
 * through one shared walk over the fills.
 */
import { keepItem, keptOf } from '../../base/records/keptItems.ts';
import { bare, given, list, nested, text } from '../../base/records/kinds.ts';
import type { FieldKind } from '../../base/records/record.ts';
import { formatRecord } from '../base/formatRecord.ts';
import type { PptyPartReader, PptyPartWriter } from '../base/pptyParts.ts';
import { upperClass, upperRecord } from '../base/upperRecord.ts';
import type { CUniColor } from '../colors/CUniColor.ts';
import { effectProperties } from '../effects/CEffectProperties.ts';
import { type CUniFill, uniFill } from '../fills/CUniFill.ts';
import { type CLn, ln } from '../lines/CLn.ts';

/** How the drawings of a theme look beyond fill and outline. */
export class CEffectStyle extends formatRecord({
  effectProperties,
  scene3d: upperRecord('Scene3d'),
  sp3d: upperRecord('Sp3d'),
}) {
  override readChild(type: number, reader: PptyPartReader): boolean {
    if (type === 0) this.effectProperties = reader.ReadEffectProperties() ?? undefined;
    else if (type === 1) (this.scene3d = new (upperClass('Scene3d'))()).fromPPTY(reader);
    else if (type === 2) (this.sp3d = new (upperClass('Sp3d'))()).fromPPTY(reader);
    else {
      const { stream } = reader;
      // The length must be read first: cur then already stands behind it, so a length of 10 with
      // cur at 104 ends at 114. The cap at the stream's size keeps a too large length from running
      // past the data.
      const end = Math.min(stream.GetULong() + stream.cur, stream.size);
      keepItem(this, type, stream.data.slice(stream.cur, end));
      stream.Seek2(end);
    }
    return true;
  }

  override writeChildren(writer: PptyPartWriter): void {
    // Both kinds of effects share child number 0, so just one is written, and the list wins where
    // both are set.
    const { EffectLst, EffectDag } = this.effectProperties ?? {};
    if (EffectLst) writer.WriteRecord1(0, EffectLst, (effects) => writer.WriteEffectLst(effects));
    else if (EffectDag) writer.WriteRecord1(0, EffectDag, (effects) => writer.WriteEffectDag(effects));
    this.writeRecord2(writer, 1, this.scene3d);
    this.writeRecord2(writer, 2, this.sp3d);
    // Unknown children go back under the numbers they came with, but behind the known ones.
    for (const { item, bytes } of keptOf(this)) writer.WriteRecord1(item, bytes, (value) => writer.WriteBuffer(value));
  }
}

const fills: FieldKind<CUniFill[]> = list(uniFill);
const lines: FieldKind<CLn[]> = list(ln);

/** Background fills are counted from here on. */
const firstBackground = 1001;

/** The fills, lines and effects that drawings refer to by number, from subtle to intense. */
export class FmtScheme extends formatRecord({
  name: text,
  fillStyleLst: given(bare(fills), () => []),
  lnStyleLst: given(bare(lines), () => []),
  effectStyleLst: given(bare(list(nested<CEffectStyle>(() => CEffectStyle))), () => []),
  bgFillStyleLst: given(bare(fills), () => []),
}) {
  addFillToStyleLst(fill: CUniFill): void {
    this.fillStyleLst.push(fill);
  }

  addLnToStyleLst(line: CLn): void {
    this.lnStyleLst.push(line);
  }

  addBgFillToStyleLst(fill: CUniFill): void {
    this.bgFillStyleLst.push(fill);
  }

  /** A copy of the fill of a number, with the given colour in the place of the placeholder. */
  GetFillStyle(index: number, color?: CUniColor | null): CUniFill | null {
    // Number 3 is fillStyleLst[2] and 1003 is bgFillStyleLst[2]; 0 looks at index -1 and finds
    // nothing.
    const style =
      index >= firstBackground ? this.bgFillStyleLst[index - firstBackground] : this.fillStyleLst[index - 1];
    // Number 1000 lies below the backgrounds and would otherwise mean the thousandth ordinary
    // fill.
    if (!style || index === firstBackground - 1) return null;
    // The colour is put into the copy, so the scheme's own fill keeps its placeholder for the next
    // caller.
    const fill = style.createDuplicate();
    fill.checkPhColor(color);
    return fill;
  }

  /** Gives the pictures of fills and lines their new ids. */
  Reassign_ImageUrls(ids: Readonly<Record<string, string>>): void {
    // Renames in place. CTheme therefore calls this on a duplicate and sets that as the new
    // scheme, which leaves the old one intact for the history.
    for (const fill of this.allFills()) fill.renameRasterImage(ids);
  }

  /** Adds the ids of all pictures to the list. */
  getAllRasterImages(images: string[]): void {
    for (const fill of this.allFills()) {
      const id = fill.checkRasterImageId();
      if (id) images.push(id);
    }
  }

  private allFills(): CUniFill[] {
    // Lines without a fill drop out here. The array is new but the fills in it are the scheme's
    // own, which is why renaming through it takes effect.
    const ofLines = this.lnStyleLst.map((line) => line.Fill).filter((fill) => fill !== undefined);
    return [...this.fillStyleLst, ...this.bgFillStyleLst, ...ofLines];
  }
}

export const fmtScheme: FieldKind<FmtScheme> = nested<FmtScheme>(() => FmtScheme);
