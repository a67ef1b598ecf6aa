import { g_fonts_streams } from '../fonts/fontStreams.ts';

/** Milliseconds for which people wait for the fonts of a document: then they see it in those that are there, if any are. */
const patience = 4000;

/** Whether fonts that are on their way take longer than people wait. */
export async function areLate(fonts: Promise<unknown>, time = patience): Promise<boolean> {
  const end = fonts.then(() => true);
  const isLate = (): Promise<boolean> => new Promise((resolve) => setTimeout(resolve, time, false));
  while (!(await Promise.race([end, isLate()]))) if (g_fonts_streams.length > 0) return true;
  return false;
}
