import { Desktop } from '../controller/Desktop.ts';
import { loadConfig } from './page.ts';

/** A page of the help, as the list of contents has it. */
interface HelpPage {
  /** Its address, from the folder of the help. */
  src: string;
  name: string;
  /** What stands above it and those that follow. */
  headername?: string;
}

/** The folder of the help that is there in any case. */
export const englishHelp = 'resources/help/en/';

const isPage = (entry: unknown): entry is HelpPage => {
  const { src, name } = (entry ?? {}) as Partial<Record<keyof HelpPage, unknown>>;
  return typeof src === 'string' && typeof name === 'string';
};
/** The pages that a list of contents names; null where there is no such list. */
export const readContents = (address: string): Promise<HelpPage[] | null> =>
  new Promise((resolve) => {
    void loadConfig(address, (contents) => resolve(Array.isArray(contents) ? contents.filter(isPage) : null));
  });

/** Whether there is any help; a desktop program says so itself. */
export const hasHelp = async (): Promise<boolean> =>
  Desktop.isActive() || (await readContents(`${englishHelp}Contents.json`)) !== null;
