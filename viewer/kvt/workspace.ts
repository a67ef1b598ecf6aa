/*
 * Runs conversions in the converter's own file system, one at a time from clean folders. Fonts are
 * brought in beforehand by `loadFonts` and `setLocalFonts` and outlive the conversions. `convert`
 * checks the names, empties the working and temporary folders, writes the input, extra files and
 * parameters, runs `main1`, and reads the output and new media before it empties the folders
 * again. The log lines are an array shared with whoever prints, which is cleared at the start of a
 * conversion.
 */
import { type ConverterModule, FormatNotLoaded, type MoreInput } from '#converter/module.ts';
import { fetchBytes } from '#pravik/common/base/fetchBytes.ts';
import type { FontFiles } from '#pravik/common/graphics/print/UsedFonts.ts';
import { ownBytes } from '../bytes.ts';
import { errorText, notLoaded } from '../errors.ts';
import {
  type ConvertMessage,
  type ConvertResult,
  type Files,
  type FontsResult,
  LOCAL_FONT_PREFIX,
  type LocalFontsResult,
} from './protocol.ts';

const working = '/working';
const fonts = `${working}/fonts`;
const media = `${working}/media`;
const themes = `${working}/themes`;
const paramsName = 'params.xml';
/**
 * No input or output may take these names, since it would collide with a folder or with the
 * parameters.
 */
const reserved = new Set(['fonts', 'media', 'themes', paramsName]);
/** How many of the printed lines travel with an answer. */
export const keptLines = 20;

/** An exception that came out of the converter itself, which nobody can use after that. */
export class ConverterAbort extends Error {}

/** A conversion whose files have been read. */
export interface ReadRequest extends Omit<ConvertMessage, 'input' | 'files' | 'more'> {
  input: Uint8Array;
  files?: Files;
  more?: MoreInput | undefined;
}
export interface Converted extends Omit<ConvertResult, 'media'> {
  media: Map<string, Uint8Array>;
}

/** A plain name for a file of its own in the working folder. */
function isFileName(name: string): boolean {
  // Separators and double dots are refused anywhere in the name, so `a..b` fails as well as
  // `../x`.
  return name !== '' && name !== '.' && !/[/\\]|\.\.|\0/.test(name) && !reserved.has(name);
}

/** Whether an extra file would land on something that this conversion or a later one relies on. */
function isBadPath(path: string, { inputName, outputName }: ReadRequest): boolean {
  // Empty and single-dot segments lead nowhere, so `./fonts/x` is judged by `fonts` just as
  // `fonts/x` is.
  const names = path.split('/').filter((name) => name !== '' && name !== '.');
  // A path with no real segment, such as `./`, counts as taken and is refused.
  const first = names[0] ?? 'fonts';
  const isTaken = first === 'fonts' || first === inputName || first === outputName;
  // A path of one segment must be a plain file name, which rules out `params.xml` and a bare
  // `media`. With more segments `media` and `themes` are open: `media/a.png` passes.
  return path.includes('..') || isTaken || (names.length === 1 && !isFileName(first));
}

/** The converter with its files: fonts stay, everything else belongs to one conversion. */
export class Workspace {
  /**
   * Names of server or held fonts that were written with success. User fonts are not counted here,
   * as they change with the document.
   */
  private readonly loadedFonts = new Set<string>();

  constructor(
    private readonly converter: ConverterModule,
    /** The lines printed since the conversion began. */
    private readonly logLines: string[],
    private readonly base: string,
  ) {
    converter.FS.makeFolder(fonts);
  }

  /** Brings fonts into the converter: those that are held already as they are, the others from their server. */
  async loadFonts(base: string, files: readonly string[], held?: FontFiles): Promise<FontsResult> {
    // Repeated names in one call are merged, which keeps `loaded` right, as it is reckoned from
    // the length of this list.
    const names = [...new Set(files)].filter((name) => !this.loadedFonts.has(name));
    const missing = new Map<string, string>();
    let size = 0;
    const load = async (name: string): Promise<void> => {
      try {
        // The name is joined to `base` as text, so `base` needs its closing slash: `fonts/` and
        // `a.ttf` make `fonts/a.ttf`, which is then resolved against the address of the workspace.
        const bytes = held?.get(name) ?? (await fetchBytes(new URL(base + name, this.base || undefined)));
        this.converter.FS.write(`${fonts}/${name}`, bytes);
        this.loadedFonts.add(name);
        size += bytes.length;
      } catch (error) {
        // Failures end here and never reject the `Promise.all`, so the other fonts still load and
        // the caller learns the reason for each missing one.
        missing.set(name, errorText(error));
      }
    };
    await Promise.all(names.map(load));
    return { loaded: names.length - missing.size, bytes: size, total: this.loadedFonts.size, missing };
  }

  /**
   * Replaces the whole set of user fonts: those of the last document go first, even if `files` is
   * empty. The prefix tells them from the fonts of `loadFonts`, which stay.
   */
  setLocalFonts(files: Files): LocalFontsResult {
    const { FS } = this.converter;
    for (const name of FS.exists(fonts) ? FS.list(fonts) : []) {
      if (name.startsWith(LOCAL_FONT_PREFIX)) FS.remove(`${fonts}/${name}`);
    }
    let bytes = 0;
    for (const [name, file] of files) {
      if (!name.startsWith(LOCAL_FONT_PREFIX) || name.includes('/')) throw new Error(`bad local font name: ${name}`);
      FS.write(`${fonts}/${name}`, file);
      bytes += file.length;
    }
    return { count: files.size, bytes };
  }

  /**
   * Deletes what a folder holds but not the folder itself. `kept` applies to the top level alone,
   * because the recursive call does not pass it on.
   */
  private empty(folder: string, kept?: string): void {
    const { FS } = this.converter;
    if (!FS.exists(folder)) return;
    for (const name of FS.list(folder)) {
      const path = `${folder}/${name}`;
      if (name === kept) continue;
      if (FS.isFolder(path)) {
        this.empty(path);
        FS.removeFolder(path);
      } else FS.remove(path);
    }
  }

  /**
   * The media and themes folders are removed with the rest and made anew, so that a conversion
   * finds them there and empty.
   */
  private cleanWorking(): void {
    this.empty(working, 'fonts');
    this.empty('/tmp');
    this.converter.FS.makeFolder(media);
    this.converter.FS.makeFolder(themes);
  }

  /**
   * Paths are relative to the first folder: under `media`, the file `media/deep/b.png` comes out
   * as `deep/b.png`, its prefix growing by one folder at each step down.
   */
  private filesUnder(folder: string, prefix = ''): string[] {
    const { FS } = this.converter;
    return FS.list(folder).flatMap((name) => {
      const path = `${folder}/${name}`;
      return FS.isFolder(path) ? this.filesUnder(path, `${prefix}${name}/`) : [prefix + name];
    });
  }

  async convert(message: ReadRequest): Promise<Converted> {
    const { inputName, outputName, files } = message;
    if (!isFileName(inputName)) throw new Error(`bad input name: ${inputName}`);
    if (!isFileName(outputName) || outputName === inputName) throw new Error(`bad output name: ${outputName}`);
    const { FS } = this.converter;
    this.cleanWorking();
    // Emptied in place, since the printing side holds this same array; a new one would stay empty.
    this.logLines.length = 0;
    try {
      FS.write(`${working}/${inputName}`, message.input);
      const inputs = new Set<string>();
      for (const [path, bytes] of files ?? []) {
        // Thrown inside the `try`, so files already written for this request are removed again.
        if (isBadPath(path, message)) throw new Error(`bad file path: ${path}`);
        const full = `${working}/${path}`;
        FS.makeFolder(full.slice(0, full.lastIndexOf('/')));
        FS.write(full, bytes);
        // Kept to tell given pictures from those that the converter makes.
        inputs.add(path);
      }
      FS.write(`${working}/${paramsName}`, new TextEncoder().encode(message.paramsXml));

      const started = performance.now();
      let exitCode: number;
      try {
        exitCode = await this.converter.main1(`${working}/${paramsName}`, message.more);
      } catch (error) {
        // A format that did not load leaves the converter usable, so this must be sorted out
        // before the rest is wrapped as an abort.
        if (error instanceof FormatNotLoaded) throw notLoaded(error);
        throw new ConverterAbort(error instanceof Error && error.message ? error.message : String(error), {
          cause: error,
        });
      }
      const convertMs = Math.round(performance.now() - started);

      const output = `${working}/${outputName}`;
      const hasOutput = FS.exists(output) && !FS.isFolder(output);
      // Files in the media folder less those handed in: with `media/a.png` given and `deep/b.png`
      // written, just `deep/b.png` is left. A given picture that the converter has overwritten is
      // left out too.
      const written = FS.exists(media) ? this.filesUnder(media).filter((path) => !inputs.has(`media/${path}`)) : [];
      // The files are read here, before `finally` deletes them.
      return {
        exitCode,
        convertMs,
        output: hasOutput ? ownBytes(FS.read(output)) : null,
        media: new Map(written.map((path) => [path, FS.read(`${media}/${path}`)])),
        log: this.logLines.slice(-keptLines),
        losses: [...this.converter.losses],
      };
    } finally {
      // What a conversion leaves behind would only hold memory until the next one.
      this.cleanWorking();
    }
  }
}
