import type { FieldKind } from '../../base/records/record.ts';
import type { SlotFontReference } from '../../graphics/types.ts';

/** A font by its name. The index of a name that is not resolved to a loaded font is -1. */
export type FontReference = SlotFontReference;

export const fontNamed = (Name: string | undefined, Index = -1): FontReference => ({ Name, Index });

/** Fonts are the same when their names are; the index is of this page alone and does not travel. */
export const fontReference: FieldKind<FontReference> = {
  copy: ({ Name, Index }) => ({ Name, Index }),
  isEqual: (first, second) => first.Name === second.Name,
  write: (writer, font) => writer.WriteString2(font.Name ?? ''),
  read: (reader) => fontNamed(reader.GetString2()),
  fromObject(plain) {
    const { Name, Index } = plain as Partial<FontReference>;
    return fontNamed(Name, Index ?? -1);
  },
};
