import { c_oSerWorksheetsTypes as SheetItem } from '../../common/base/codes/binary/spreadsheetSheet.ts';
import { type KeptItem, keptOf } from '../../common/base/records/keptItems.ts';
import { ExecuteNoHistory } from '../../common/history/ExecuteNoHistory.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import type { ImageMap } from '../../exchange/clipboard/pastePreparation.ts';
import { embedPictures } from '../../exchange/clipboard/pictures/embedPictures.ts';
import { listed, readAnchor, readObject, recordIn, writeAnchor, writeObject } from '../binary/drawingItems.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';

// Drawings that lie in copied cells show pictures by the names of files, which other workbooks don't have: on their way, the
// pictures are in the drawings.

const isFile = (name: string): boolean => !name.startsWith('data:');

/** The drawing in an item of a sheet, and the pictures that it shows; null for other items, and where it shows none. */
function shownIn({ item, bytes }: KeptItem): { object: CGraphicObjectBase; names: string[] } | null {
  const written = item === SheetItem.Drawings ? readAnchor(recordIn(bytes)).object : null;
  if (!written) return null;
  const names: Record<string, boolean> = {};
  const object = ExecuteNoHistory(() => readObject(written, names), null, []);
  return object && Object.keys(names).length ? { object, names: Object.keys(names) } : null;
}

function withObject({ item, bytes }: KeptItem, object: CGraphicObjectBase): KeptItem {
  const record = recordIn(bytes);
  return { item, bytes: listed(writeAnchor(record, { ...readAnchor(record), object: writeObject(object) })) };
}

/** Writes copied cells with the pictures in their drawings. */
export function writeWithPictures<Result>(sheet: Worksheet, write: () => Result): Result {
  const { kept } = sheet;
  embedPictures(() => {
    sheet.kept = keptOf(sheet).map((one) => {
      const shown = shownIn(one);
      return shown ? withObject(one, shown.object) : one;
    });
  });
  try {
    return write();
  } finally {
    sheet.kept = kept;
  }
}

/** The pictures that came in the drawings of copied cells. */
export const picturesInside = (sheet: Worksheet): string[] =>
  keptOf(sheet).flatMap((one) => shownIn(one)?.names.filter((name) => !isFile(name)) ?? []);

/** Gives the drawings the names that their pictures have now. Those whose pictures didn't come stay away. */
export function namePictures(sheet: Worksheet, names: Readonly<ImageMap>): void {
  sheet.kept = keptOf(sheet).flatMap((one) => {
    const shown = shownIn(one);
    if (!shown) return [one];
    if (!shown.names.every((name) => names[name] && isFile(names[name]))) return [];
    ExecuteNoHistory(() => shown.object.Reassign_ImageUrls(names), null, []);
    return [withObject(one, shown.object)];
  });
}
