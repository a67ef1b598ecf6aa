import { texts } from '../util/Locale.ts';
import { warning } from './messageBoxes.ts';

const t = texts('Common.UI.LoadPart', {
  textNotLoaded:
    'This part of the editor could not be loaded. Please check the connection and try again. The document is not affected.',
});

/** Loads what a person has asked for. If it cannot be had they are told, and their next attempt asks for it again. */
export async function loadPart<Part>(load: () => Promise<Part>): Promise<Part | null> {
  try {
    return await load();
  } catch (error) {
    console.error(error);
    warning({ msg: t.textNotLoaded });
    return null;
  }
}
