import { GenerateDefaultTheme } from '#pravik/common/format/theme/defaultTheme.ts';
import '#pravik/slide/index.ts';
import { makePresetFiles } from '#pravik/common/smartart/presets/makeFiles.ts';
import { useFontPack } from '../../tests/fontPack.ts';

/** The bytes of the files from which editors read the diagrams that people choose from. */
export async function presetFiles(): Promise<ReturnType<typeof makePresetFiles>> {
  await useFontPack();
  return makePresetFiles(GenerateDefaultTheme());
}
