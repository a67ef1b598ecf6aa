/*
 * Installs a font under the family name Mine, starts the editor's fonts from the changed list and
 * checks that the text measurer ends up with the user's file.
 */
import { readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { loadFontEngine } from '#fontengine/index.ts';
import { g_oTextMeasurer, setTextMeasurer } from '#pravik/common/base/globals.ts';
import { CTextMeasurer } from '#pravik/common/fonts/CTextMeasurer.ts';
import { FontPickerByCharacter } from '#pravik/common/fonts/selection/FontPickerByCharacter.ts';
import { startFontsOfPage } from '#pravik/common/fonts/selection/startFonts.ts';
import { loadFontList } from '../../tests/fontPack.ts';
import { type FontListPage, installLocalFonts } from './install-local-fonts.ts';
import { prepareLocalFonts } from './local-fonts.ts';

test('an editor shows text in a font of the user', async () => {
  const data = readFileSync(`${import.meta.dirname}/../../generated/fontpack/Gelasio-Bold.ttf`);
  const local = prepareLocalFonts(
    [
      { family: 'Mine', data },
      { family: 'arimo', data },
    ],
    {},
  );
  const frame = Object.assign(loadFontList(), { URL, Blob });
  // The pack has Arimo itself, and names are compared without regard to case, so only Mine goes
  // in.
  expect(installLocalFonts(frame as typeof frame & FontListPage, local).installed).toEqual(['Mine']);

  await loadFontEngine();
  startFontsOfPage(frame);
  setTextMeasurer(new CTextMeasurer());
  g_oTextMeasurer.SetFontInternal('Mine', 10, 0);
  await new Promise<void>((done) => FontPickerByCharacter.loadFonts(null, done));
  g_oTextMeasurer.SetFontInternal('Mine', 11, 0);
  // The measurer reports the name inside the file, Gelasio, not the family name that it was
  // installed under.
  expect(g_oTextMeasurer.m_oManager.m_pFont?.m_pFaceInfo).toMatchObject({ family_name: 'Gelasio', isBold: true });
});
