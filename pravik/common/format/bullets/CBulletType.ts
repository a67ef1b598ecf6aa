import {
  BULLET_TYPE_BULLET_AUTONUM,
  BULLET_TYPE_BULLET_BLIP,
  BULLET_TYPE_BULLET_CHAR,
} from '../../base/codes/bullets.ts';
import { CollaborativeEditing, IsCheckSymbols } from '../../base/globals.ts';
import type { FT_Stream2 } from '../../base/memory/FT_Stream2.ts';
import { long, nested, text } from '../../base/records/kinds.ts';
import { FontPickerByCharacter } from '../../fonts/selection/FontPickerByCharacter.ts';
import { formatRecord } from '../base/formatRecord.ts';
import { CBuBlip } from './bulletParts.ts';

/** What a bullet is: nothing, a character, a number or a picture. */
export class CBulletType extends formatRecord({
  type: long,
  Char: text,
  /** The scheme of a number: a `numbering_presentationnumfrmt_` number. */
  AutoNumType: long,
  startAt: long,
  Blip: nested<CBuBlip>(() => CBuBlip),
}) {
  /** A bullet of another kind replaces this one; of one of the same kind only what is given and says something new. */
  override merge(other: this | null | undefined): void {
    if (!other) return;
    if ((other.type ?? undefined) !== undefined && other.type !== this.type) {
      this.type = other.type;
      this.Char = other.Char;
      this.AutoNumType = other.AutoNumType;
      this.startAt = other.startAt;
      this.Blip = other.Blip?.createDuplicate() ?? this.Blip;
    } else if (this.type === BULLET_TYPE_BULLET_CHAR) {
      this.Char = other.Char || this.Char;
    } else if (this.type === BULLET_TYPE_BULLET_BLIP) {
      if (this.Blip && other.Blip && this.Blip !== other.Blip) this.Blip = other.Blip.createDuplicate();
    } else if (this.type === BULLET_TYPE_BULLET_AUTONUM) {
      this.AutoNumType = other.AutoNumType ?? this.AutoNumType;
      this.startAt = other.startAt ?? this.startAt;
    }
  }

  /** What arrives needs a font that has the character, and a picture that co-authors know. */
  override Read_FromBinary(reader: FT_Stream2): void {
    super.Read_FromBinary(reader);
    if (this.Char && IsCheckSymbols) FontPickerByCharacter.getFontsByString(this.Char);
    const picture = this.Blip?.blip?.checkRasterImageId();
    if (picture) CollaborativeEditing?.Add_NewImage(picture);
  }
}
