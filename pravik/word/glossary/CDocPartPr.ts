/*
 * Holds the settings of a building block and their binary form. Name, types and behavior are
 * always written; a number with one bit for each optional setting then tells the reader which of
 * the others follow. Both directions must keep the same order, as nothing in the data names a
 * setting.
 */
import { c_oKweDocPartGallery } from '../../common/base/codes/binary/documentControls.ts';
import type { CMemory } from '../../common/base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { given, long, nested, text } from '../../common/base/records/kinds.ts';
import { wordRecord } from '../../common/base/records/wordRecord.ts';
import { ValueRecord } from '../../common/formatting/ValueRecord.ts';

/** Where people find a building block. */
export class CDocPartCategory extends wordRecord(
  { Name: given(text, () => ''), Gallery: given(long, () => c_oKweDocPartGallery.any as number) },
  ValueRecord,
) {
  /**
   * Assigns to a real instance, so that the result has the methods of the class, such as the
   * comparison by content.
   */
  static of(name: string, gallery: number): CDocPartCategory {
    return Object.assign(new CDocPartCategory(), { Name: name, Gallery: gallery });
  }
}
export const docPartCategory = nested(() => CDocPartCategory);

/**
 * Each flag is a bit of its own, so they add up without clashing: a style and a category give 1 |
 * 8 = 9.
 */
const hasStyle = 1;
const hasDescription = 2;
const hasId = 4;
const hasCategory = 8;

/** What a building block says about itself. */
export class CDocPartPr {
  Name = '';
  Style: string | undefined;
  Category: CDocPartCategory | undefined;
  /** Of `c_oKweDocPartType`. */
  Types = 0;
  /** Of `c_oKweDocPartBehavior`. */
  Behavior = 0;
  Description: string | undefined;
  GUID: string | undefined;

  WriteToBinary(writer: CMemory): void {
    const { Style, Description, GUID, Category } = this;
    writer.WriteString2(this.Name);
    writer.WriteLong(this.Types);
    writer.WriteLong(this.Behavior);
    // An empty string still counts as given and is written; only undefined is left out.
    writer.WriteLong(
      (Style === undefined ? 0 : hasStyle) |
        (Description === undefined ? 0 : hasDescription) |
        (GUID === undefined ? 0 : hasId) |
        (Category ? hasCategory : 0),
    );
    for (const one of [Style, Description, GUID]) if (one !== undefined) writer.WriteString2(one);
    if (Category) docPartCategory.write(writer, Category);
  }

  ReadFromBinary(reader: FT_Stream2): void {
    this.Name = reader.GetString2();
    this.Types = reader.GetLong();
    this.Behavior = reader.GetLong();
    const flags = reader.GetLong();
    // Moves the reader on only if the flag is set, so the calls below must stay in the order of
    // writing. With flags 9, one string is read as the style, and the category comes right after
    // it.
    const read = (flag: number): string | undefined => (flags & flag ? reader.GetString2() : undefined);
    this.Style = read(hasStyle);
    this.Description = read(hasDescription);
    this.GUID = read(hasId);
    this.Category = flags & hasCategory ? docPartCategory.read(reader, this) : undefined;
  }
}
