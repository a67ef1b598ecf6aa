/*
 * Checks how bullets merge, compare, travel in binary form, fall back on the text's formatting and
 * receive a picture from the file dialog. The upload module is mocked, and the editor, image
 * loader and co-editing objects are replaced through the setters of the globals module, so no test
 * needs a real dialog or server.
 */
import { afterEach, expect, test, vi } from 'vitest';
import {
  BULLET_TYPE_BULLET_AUTONUM,
  BULLET_TYPE_BULLET_BLIP,
  BULLET_TYPE_BULLET_CHAR,
  BULLET_TYPE_SIZE_PCT,
  BULLET_TYPE_TYPEFACE_TX,
} from '../../base/codes/bullets.ts';
import { c_oKweError } from '../../base/codes/editorNotices.ts';
import { setCheckSymbols, setCollaborativeEditing, setEditor, setImageLoader } from '../../base/globals.ts';
import { CMemory } from '../../base/memory/CMemory.ts';
import { FT_Stream2 } from '../../base/memory/FT_Stream2.ts';
import type { CoEditing, EditorApi } from '../../base/services.ts';
import { FontPickerByCharacter } from '../../fonts/selection/FontPickerByCharacter.ts';
import type { CGlobalImageLoader } from '../../images/CGlobalImageLoader.ts';
import * as uploads from '../../images/uploadImages.ts';
import { CreateUniColorRGB } from '../colors/CUniColor.ts';
import { CreateSolidFillRGB } from '../fills/createFill.ts';
import { CreateKweColorCustom } from '../interface/kwe_CColor.ts';
import { CBulletColor, CBulletSize, CBulletTypeface } from './bulletParts.ts';
import { CBullet } from './CBullet.ts';
import { CBulletType } from './CBulletType.ts';

vi.mock('../../images/uploadImages.ts');

// The globals are module state shared by the tests here, so what one test sets would otherwise
// reach the next.
afterEach(() => {
  setEditor(null);
  setCollaborativeEditing(null);
  setCheckSymbols(false);
  vi.restoreAllMocks();
});

/**
 * Assigns onto a real instance, because merge has to be there as a method.
 */
const typeOf = (fields: Partial<CBulletType>): CBulletType => Object.assign(new CBulletType(), fields);

function pictureBullet(url: string): CBullet {
  const bullet = new CBullet();
  bullet.fillBulletImage(url);
  return bullet;
}

test('a bullet of another kind replaces, one of the same kind adds what it knows', () => {
  const picture = pictureBullet('a').bulletType!;
  const character = typeOf({ type: BULLET_TYPE_BULLET_CHAR, Char: '•', startAt: 4 });
  // The kinds match and the new character is empty, so the old one stays.
  character.merge(typeOf({ type: BULLET_TYPE_BULLET_CHAR, Char: '' }));
  expect(character.Char).toBe('•');
  // Now the kinds differ, so everything is taken from the picture, even what it lacks: the
  // character and the start at 4 both become undefined.
  character.merge(picture);
  expect(character).toMatchObject({ type: BULLET_TYPE_BULLET_BLIP, Char: undefined, startAt: undefined });
  expect(character.Blip).toEqual(picture.Blip);
  // Equal but not the same object, so a later change to one bullet's picture leaves the other's
  // alone.
  expect(character.Blip).not.toBe(picture.Blip);
  const numbers = typeOf({ type: BULLET_TYPE_BULLET_AUTONUM, AutoNumType: 1, startAt: 3 });
  // No start is given here, so 3 survives while the scheme goes from 1 to 2.
  numbers.merge(typeOf({ type: BULLET_TYPE_BULLET_AUTONUM, AutoNumType: 2 }));
  expect(numbers).toMatchObject({ AutoNumType: 2, startAt: 3 });
});

test('merging bullets keeps what the other does not say, and copies are equal', () => {
  const bullet = new CBullet();
  bullet.Set_FromObject({ bulletSize: { type: BULLET_TYPE_SIZE_PCT, val: 50_000 } });
  const other = new CBullet();
  // This size has a value but no type. After the merge the value is 70,000, that is 70 per cent,
  // and the type still comes from the first bullet.
  other.bulletSize = Object.assign(new CBulletSize(), { val: 70_000 });
  other.bulletColor = new CBulletColor(2);
  bullet.merge(other);
  expect(bullet.bulletSize).toMatchObject({ type: BULLET_TYPE_SIZE_PCT, val: 70_000 });
  // The merged bullet differs from `other` because its size has a type and the other's has none.
  expect([
    bullet.createDuplicate().isEqual(bullet),
    bullet.isEqual(other),
    new CBullet().isEqual(new CBullet()),
  ]).toEqual([true, false, true]);
  other.bulletSize = undefined;
  // A colour part without any values is still not equal to a missing part.
  other.bulletColor = new CBulletColor();
  expect(other.isEqual(new CBullet())).toBe(false);
});

test('what arrives from a co-author brings its font and its picture', () => {
  const letters = vi.spyOn(FontPickerByCharacter, 'getFontsByString').mockReturnValue();
  const Add_NewImage = vi.fn();
  setCollaborativeEditing({ Add_NewImage } as unknown as CoEditing);
  // Without this flag, reading would skip the font lookup for the character.
  setCheckSymbols(true);
  const bullet = pictureBullet('media/a.png');
  // The bullet stays a picture by type. Giving it a character as well lets one reading pass
  // through both the font step and the picture step.
  bullet.bulletType!.Char = '§';
  const memory = new CMemory();
  bullet.Write_ToBinary(memory);
  new CBullet().Read_FromBinary(new FT_Stream2(memory.GetData()));
  // Comparing the whole call lists also proves that each was called just once.
  expect([letters.mock.calls, Add_NewImage.mock.calls]).toEqual([[['§']], [['media/a.png']]]);
});

test('a character without a font takes one that has its whole code point', () => {
  const pick = vi.spyOn(FontPickerByCharacter, 'getFontBySymbol').mockReturnValue('Symbols');
  const bullet = new CBullet();
  // This character takes two UTF-16 units. Its code point is 0x1f600, whereas the first unit alone
  // would be 0xd83d and would ask for a font for half a character.
  bullet.fillBulletFromCharAndFont('😀');
  expect([pick.mock.calls, bullet.kwe_getFont()]).toEqual([[[0x1f600]], 'Symbols']);
});

test('the interface sees the colour and the font of the text where the bullet has none', () => {
  const bullet = new CBullet();
  const color = () => {
    const { r, g, b } = bullet.kwe_getColor();
    return [r, g, b];
  };
  // With neither an own colour nor a first text, the answer is black and an empty font name.
  expect([color(), bullet.kwe_getFont()]).toEqual([[0, 0, 0], '']);
  bullet.FirstTextPr = { Unifill: CreateSolidFillRGB(1, 2, 3), FontFamily: { Name: 'Arial' } };
  // The typeface 'x' is ignored because its type is not the one for a bullet's own font, so Arial
  // comes from the text.
  bullet.bulletTypeface = Object.assign(new CBulletTypeface(), { type: BULLET_TYPE_TYPEFACE_TX, typeface: 'x' });
  expect([color(), bullet.kwe_getFont()]).toEqual([[1, 2, 3], 'Arial']);
  // The bullet's own colour now wins over the text's 1, 2, 3, which is still set.
  bullet.kwe_putColor(CreateKweColorCustom(7, 8, 9));
  expect(color()).toEqual([7, 8, 9]);
  expect(bullet.bulletColor?.UniColor?.IsIdentical(CreateUniColorRGB(7, 8, 9))).toBe(true);
});

/** Lets the user pick a file: what the dialog and the upload answer, and what the editor hears. */
function pick(dialogError: number, uploadError: number, isUploadedByDialog = false): unknown[] {
  // Events, start, end and finally the picture's id go into one list, so the tests check their
  // order too.
  const heard: unknown[] = [];
  setEditor({
    // A word stands in for the bullet, which keeps the expected lists short.
    sendEvent: (name: string, ...args: unknown[]) =>
      heard.push([name, ...args.map((arg) => (arg instanceof CBullet ? 'bullet' : arg))]),
    sync_StartAction: () => heard.push('start'),
    sync_EndAction: () => heard.push('end'),
  } as unknown as EditorApi);
  setImageLoader({
    // Calls back at once, so the whole course is over when kwe_showFileDialog returns.
    LoadImagesWithCallback: (_urls: string[], callback: () => void) => callback(),
  } as unknown as CGlobalImageLoader);
  // Six identity values come first, so argument 6 is the callback for files and argument 7 the one
  // for uploaded addresses.
  vi.mocked(uploads.ShowImageFileDialog).mockImplementation((...args) => {
    if (isUploadedByDialog) args[7]?.(dialogError, ['blob:a']);
    else args[6](dialogError, []);
  });
  // Here the files come before the six identity values, which puts the callback at 7.
  vi.mocked(uploads.UploadImageFiles).mockImplementation((...args) => args[7](uploadError, ['blob:a']));
  const bullet = new CBullet();
  bullet.kwe_showFileDialog();
  return [...heard, bullet.kwe_getImageId()];
}

test('the editor is blocked while a picture is taken in, and free again whatever happens', () => {
  const { No, UplImageExt } = c_oKweError.ID;
  const error = ['kwe_onError', UplImageExt, c_oKweError.Level.NoCritical];
  const loaded = ['kwe_onBulletImageLoaded', 'bullet'];
  // The document has no local name for 'blob:a', so the address itself becomes the id.
  expect(pick(No, No)).toEqual(['start', loaded, 'end', 'blob:a']);
  // The dialog failed before anything was blocked, hence neither a start nor an end.
  expect(pick(UplImageExt, No)).toEqual([error, null]);
  // When the upload fails, the error is heard before the end, and the bullet stays without a
  // picture.
  expect(pick(No, UplImageExt)).toEqual(['start', error, 'end', null]);
  expect(pick(No, No, true)).toEqual(['start', loaded, 'end', 'blob:a']);
  expect(pick(UplImageExt, No, true)).toEqual([error, null]);
});
