import { g_font_loader } from '../../base/globals.ts';
import { IsComplexScript } from '../../text/IsComplexScript.ts';
import { isIdeographic, isSyllable } from '../../text/scripts.ts';
import type { CFontFile } from '../CFontFile.ts';
import type { CFontManager } from '../CFontManager.ts';
import { isEmoji, skinColor } from '../emoji.ts';
import type { CFontFileLoader } from '../loading/CFontFileLoader.ts';
import type { CFontInfo } from '../loading/CFontInfo.ts';
import { fontLoading } from '../loading/fontFiles.ts';
import type { FontPicker, LettersOfTheirOwn, NamedFace } from '../types.ts';
import type { CFontApplication } from './CFontApplication.ts';
import type { CFontSelect } from './CFontSelect.ts';

/** A font asked for by its family name: all of its styles, or the one that is seen. */
export class CFont {
  constructor(
    public name: string,
    readonly style?: number,
  ) {}
}

/** Letters that are set in some fonts. */
export interface LettersInFonts {
  readonly letters: ReadonlySet<number>;
  readonly fonts: readonly CFont[];
}

const space = 0x20;
const someIdeograph = 0x4e00;

/** The fonts whose letters go best with those of a font of each kind. */
const companions = { sans: 'Arial', serif: 'Times New Roman', fixed: 'Courier New' } as const;
type TextKind = keyof typeof companions;

function kindOf(panose: ArrayLike<number> | undefined): TextKind {
  if (panose?.[0] !== 2) return 'sans';
  if (panose[3] === 9) return 'fixed';
  return panose[1]! > 0 && panose[1]! < 11 ? 'serif' : 'sans';
}

const isPrivate = (codePoint: number): boolean => codePoint >= 0xe000 && codePoint < 0xf900;

const isOwnLetter: Readonly<Record<LettersOfTheirOwn, (codePoint: number) => boolean>> = {
  eastAsian: (codePoint) => isIdeographic(codePoint) || isSyllable(codePoint),
  complex: IsComplexScript,
};

/** Notes the characters of texts, and loads fonts for those that the fonts of the document lack. */
class CharacterFontPicker {
  private application: CFontApplication | null = null;
  private readonly characters = new Set<number>();
  /** The families that text asks for. */
  private readonly inUse = new Set<CFontInfo>();
  /** The names of the families to load, and their files. */
  private readonly needed = new Set<string>();
  private readonly neededFiles = new Set<CFontFileLoader>();
  /** The family that serves a character beside a font of a kind. */
  private readonly found = { sans: new Map(), serif: new Map(), fixed: new Map() } as Record<
    TextKind,
    Map<number, CFontInfo | null>
  >;
  private readonly kinds = new Map<string, TextKind>();

  /** Files whose load failed just now: the text that waited for them goes on without. */
  private readonly failed = new Set<CFontFileLoader>();
  private readonly loading = new Set<CFontFileLoader>();
  /** Files that did not come, or not in time, and that text still has to do without. */
  private readonly lost = new Set<CFontFileLoader>();
  private tellLost: (() => void) | null = null;

  /** Takes the fonts to pick from. */
  SetApplication(application: CFontApplication): void {
    this.application = application;
    this.beginDocument();
    this.lost.clear();
    for (const found of Object.values(this.found)) found.clear();
    this.kinds.clear();
  }

  /** Another document comes, with fonts and letters of its own. */
  beginDocument(): void {
    this.characters.clear();
    this.inUse.clear();
    this.needed.clear();
    this.neededFiles.clear();
    fontLoading.missed.clear();
  }

  private get fonts(): CFontApplication {
    if (!this.application) throw new Error('The editor has no fonts: its font list was not loaded.');
    return this.application;
  }

  private get loader() {
    if (!g_font_loader) throw new Error('The editor has no font loader.');
    return g_font_loader;
  }

  private faceOf(info: CFontInfo): CFontSelect | undefined {
    const { List, ListMap } = this.fonts.g_fontSelections;
    return List[ListMap[info.GetFontID(this.loader, 0).id] ?? -1];
  }

  private hasCharacter(info: CFontInfo, codePoint: number): boolean {
    const face = this.faceOf(info);
    return face !== undefined && this.fonts.g_fontSelections.HasCharacter(face, codePoint);
  }

  GetKind(name: string): TextKind {
    let kind = this.kinds.get(name);
    if (!kind) {
      const known = this.fonts.g_fontDictionary.GetKnownFace(name) ?? this.faceOf(this.fonts.GetFamily(name));
      kind = kindOf(known?.m_aPanose);
      this.kinds.set(name, kind);
    }
    return kind;
  }

  /** The family for a character that a font of a kind lacks; none where no font has it. */
  GetFallback(codePoint: number, kind: TextKind): CFontInfo | null {
    const found = this.found[kind];
    let info = found.get(codePoint);
    if (info === undefined) {
      const companion = this.fonts.GetFamily(companions[kind]);
      const families = [companion, ...this.loader.fontInfos];
      const isHad = (one: CFontInfo): boolean => this.hasCharacter(one, codePoint);
      // Emoji come from one font: only there they join with others and take on the colour of a skin.
      const ofEmoji = isEmoji(codePoint)
        ? families.find((one) => isHad(one) && this.hasCharacter(one, skinColor))
        : undefined;
      info = ofEmoji ?? families.find(isHad) ?? null;
      found.set(codePoint, info);
    }
    return info;
  }

  /** The family that shows a character of a text in another one: that one itself where it has it; none where no font does. */
  GetFamilyFor(name: string, codePoint: number): CFontInfo | null {
    const info = this.fonts.GetFamily(name);
    return this.hasCharacter(info, codePoint) ? info : this.GetFallback(codePoint, this.GetKind(name));
  }

  /** Takes a family that the document's text is set in; without a style, all that it has. */
  UseFamily(info: CFontInfo, style?: number): void {
    this.inUse.add(info);
    this.NeedFamily(info, style);
  }

  /** Takes a family that is needed for single characters. */
  NeedFamily(info: CFontInfo, style?: number): void {
    this.needed.add(info.Name);
    for (const file of info.GetFiles(this.loader, style)) this.neededFiles.add(file);
  }

  /** The same by the name of the font. */
  NeedFont(name: string, style?: number): void {
    this.NeedFamily(this.fonts.GetFamily(name), style);
  }

  getFontsByString(text: string): void {
    for (const letter of text) this.characters.add(letter.codePointAt(0)!);
  }

  /** Notes a character, which comes by the hundred thousand while a document is read. */
  noteCharacter(codePoint: number): void {
    this.characters.add(codePoint);
  }

  /** The same for the letters of a text without surrogates. */
  noteText(text: string): void {
    for (let index = 0; index < text.length; index++) {
      const letter = text.charCodeAt(index);
      if (letter !== space) this.characters.add(letter);
    }
  }

  /** Whether any of them has a font of its own beside that of the text around it. */
  hasLetters(own: LettersOfTheirOwn, letters: Iterable<number> = this.characters): boolean {
    for (const codePoint of letters) if (isOwnLetter[own](codePoint)) return true;
    return false;
  }

  /** Notes a character, and tells a family that has it. */
  getFontBySymbol(codePoint: number): string {
    this.noteCharacter(codePoint);
    return this.fonts.GetOfficeName(this.GetFallback(codePoint, 'sans')?.Name ?? companions.sans);
  }

  /** Adds the families that these characters need beside those in use. */
  private needFor(characters: Iterable<number>): void {
    if (fontLoading.isLoadFontsSync) return;
    const inUse = [...this.inUse].map((info) => ({ face: this.faceOf(info), kind: this.GetKind(info.Name) }));
    const { g_fontSelections } = this.fonts;
    for (const codePoint of characters) {
      for (const { face, kind } of inUse) {
        if (face && g_fontSelections.HasCharacter(face, codePoint)) continue;
        const info = this.GetFallback(codePoint, kind);
        if (info) this.NeedFamily(info);
      }
    }
  }

  private missing(): CFontFileLoader[] {
    return fontLoading.isLoadFontsSync ? [] : [...this.neededFiles].filter((file) => !file.CheckLoaded());
  }

  /** Whether fonts must be loaded before these characters can be shown. */
  checkTextLight(codePoints: readonly number[], _isAsync = true): boolean {
    for (const codePoint of codePoints) this.characters.add(codePoint);
    this.needFor(codePoints);
    const missing = this.missing().filter((file) => !this.failed.has(file));
    this.failed.clear();
    return missing.length > 0;
  }

  /** Adds fonts to those to load, and to their list what its characters need beside them. */
  extendFonts(fonts: CFont[]): void {
    const known = new Set(fonts.map(({ name }) => this.fonts.GetFontInfoName(name)));
    for (const { name, style } of fonts) {
      this.UseFamily(this.fonts.GetFamily(name), style);
      for (const sign of this.fonts.signsOf(name, this.characters)) this.characters.add(sign);
    }
    this.needFor(this.characters);
    for (const name of this.needed) if (!known.has(name)) fonts.push(new CFont(name));
  }

  /** Loads what some letters need, ahead of all that the document has beside them. */
  async loadFirst(texts: readonly LettersInFonts[]): Promise<void> {
    if (fontLoading.isLoadFontsSync) return;
    const files = new Set<CFontFileLoader>();
    for (const { letters, fonts } of texts)
      for (const { name, style } of fonts) {
        const info = this.fonts.GetFamily(name);
        const shown = [...letters, ...this.fonts.signsOf(name, letters)];
        const lacked = shown.filter((one) => one > space && !this.hasCharacter(info, one));
        const others = new Set(lacked.map((one) => this.GetFallback(one, this.GetKind(name))));
        for (const one of [info, ...others])
          for (const file of one?.GetFiles(this.loader, style) ?? []) if (!file.CheckLoaded()) files.add(file);
      }
    const { fontFilesPath } = this.loader;
    await Promise.all(Array.from(files, (file) => new Promise<void>((end) => file.LoadFontAsync(fontFilesPath, end))));
  }

  /** Has the files of faces come: whoever needs them finds them there, or on their way. */
  loadAhead(faces: readonly NamedFace[]): void {
    for (const { name, style } of faces) {
      const info = this.fonts.GetFamily(name);
      // Such a font has megabytes: it comes when text needs it.
      if (this.hasCharacter(info, someIdeograph)) continue;
      for (const file of info.GetFiles(this.loader, style))
        if (!file.CheckLoaded()) file.LoadFontAsync(this.loader.fontFilesPath, null);
    }
  }

  /** Loads the fonts of the document, and the styles, that nobody has seen yet: whoever asks for them finds them. */
  loadOtherStyles(others: readonly string[] = []): void {
    for (const name of others) this.inUse.add(this.fonts.GetFamily(name));
    for (const info of this.inUse) info.LoadFontsFromServer(this.loader);
  }

  private loads = 0;
  private readonly waiting: (() => void)[] = [];

  /** Waits for the fonts that somebody has asked for already; false when none are on their way, or only such as failed before. */
  async finishLoading(): Promise<boolean> {
    if (this.loads === 0 || Array.from(this.loading).every((file) => file.hasFailed)) return false;
    await new Promise<void>((resolve) => this.waiting.push(resolve));
    return true;
  }

  /** Has what paper needs come. Files that have failed before are tried again by others: nobody waits for them once more. */
  async finishFonts(): Promise<boolean> {
    this.needFor(this.characters);
    if (this.missing().every((file) => file.hasFailed)) return this.finishLoading();
    await new Promise<void>((resolve) => this.loadFonts(null, resolve));
    return true;
  }

  /** Calls back when text has to do without further fonts, at once where it lacks some already. */
  watchLost(tell: () => void): void {
    this.tellLost = tell;
    if (this.lost.size > 0) tell();
  }

  /** Whether fonts have come that text was shown without since this was asked last. */
  takeMissed(): boolean {
    const { missed } = fontLoading;
    const come = [...missed].filter((file) => file.CheckLoaded());
    for (const file of come) missed.delete(file);
    return come.length > 0;
  }

  /** Text is shown without those that are on their way. */
  goOnWithout(): void {
    for (const file of this.loading) this.lost.add(file);
    if (this.lost.size > 0) this.tellLost?.();
  }

  /** The names of the fonts whose text is shown in others, because they have not come. */
  getLostFonts(): string[] {
    const isLost = (info: CFontInfo): boolean => info.GetFiles(this.loader).some((file) => this.lost.has(file));
    return this.loader.fontInfos.filter(isLost).map(({ Name }) => this.fonts.GetOfficeName(Name));
  }

  /** Whether letters are missing for want of these files, and not only shown in another font. */
  lacksLetters(): boolean {
    const isThere = (info: CFontInfo): boolean => info.GetFiles(this.loader).some((file) => file.CheckLoaded());
    const there = this.loader.fontInfos.filter(isThere);
    const lost = this.loader.fontInfos.filter((info) => info.GetFiles(this.loader).some((file) => this.lost.has(file)));
    const isHad = (by: readonly CFontInfo[], codePoint: number): boolean =>
      by.some((info) => this.hasCharacter(info, codePoint));
    // Equations are shown in other letters than those that they are written with.
    if (lost.includes(this.fonts.GetFamily('Cambria Math'))) return true;
    // Fonts of signs have theirs in places of their own.
    return [...this.characters].some((one) => (isPrivate(one) || isHad(lost, one)) && !isHad(there, one));
  }

  /** Asks once more for what did not come. Answers whether any of it has come now, and whether all has. */
  async loadLost(): Promise<{ hasNew: boolean; isWhole: boolean }> {
    const { lost, neededFiles } = this;
    const failed = [...lost].filter((file) => file.hasFailed);
    for (const file of lost) neededFiles.add(file);
    await new Promise<void>((resolve) => this.loadFonts(null, resolve));
    return { hasNew: failed.some((file) => file.CheckLoaded()), isWhole: lost.size === 0 };
  }

  /** Loads the fonts that are needed, then calls back. */
  loadFonts<T>(owner: T, callback: (this: T) => void, onFile?: (loaded: number, count: number) => void): void {
    this.needFor(this.characters);
    const files = this.missing();
    this.needed.clear();
    this.neededFiles.clear();
    let left = files.length + 1;
    for (const file of files) this.loading.add(file);
    this.loads++;
    const end = (): void => {
      left--;
      onFile?.(files.length - left, files.length);
      if (left > 0) return;
      const failed = files.filter((file) => !file.CheckLoaded());
      const isNews = failed.some((file) => !this.lost.has(file));
      for (const file of files) {
        this.loading.delete(file);
        this.lost.delete(file);
      }
      for (const file of failed) {
        this.failed.add(file);
        this.lost.add(file);
      }
      if (--this.loads === 0) for (const goOn of this.waiting.splice(0)) goOn();
      callback.call(owner);
      if (isNews) this.tellLost?.();
    };
    for (const file of files) file.LoadFontAsync(this.loader.fontFilesPath, end);
    end();
  }
}

export const FontPickerByCharacter = new CharacterFontPicker();

/** Finds for one font manager faces with the characters that its fonts lack. */
export class ManagerFontPicker implements FontPicker {
  private kind: TextKind = 'sans';
  private style = 0;
  /** Families that could not be had when a text was drawn: drawing alone asks for them once. */
  private static readonly asked = new Set<CFontInfo>();

  constructor(private readonly manager: CFontManager) {}

  /** Takes the font that texts ask for now. */
  SetRequest(name: string, style: number): void {
    this.kind = FontPickerByCharacter.GetKind(name);
    this.style = style;
  }

  /** The face found last and what it was found for: most texts need one other font, not several. */
  private last: { info: CFontInfo; face: CFontFile; style: number; found: CFontFile } | null = null;

  GetFontBySymbolWithSize(face: CFontFile, codePoint: number): CFontFile | null {
    const info = FontPickerByCharacter.GetFallback(codePoint, this.kind);
    if (!info) return null;
    const { last } = this;
    const isLast = last !== null && last.info === info && last.face === face && last.style === this.style;
    const found = isLast ? last.found : this.load(info, face);
    if (!found) return null;
    if (!isLast) this.last = { info, face, style: this.style, found };
    found.SetSizeAndDpi(face.m_fSize, face.m_unHorDpi, face.m_unVerDpi);
    const [a, b, c, d] = this.manager.m_oGlyphString.m_arrCTM;
    found.SetTextMatrix(a, b, c, d);
    return found.GetGIDByUnicode(codePoint) === 0 ? null : found;
  }

  private load(info: CFontInfo, { m_fSize: size, m_unHorDpi: dpiX, m_unVerDpi: dpiY }: CFontFile): CFontFile | null {
    if (!g_font_loader) return null;
    if (!info.GetFontID(g_font_loader, this.style).file.CheckLoaded() && !ManagerFontPicker.asked.has(info)) {
      ManagerFontPicker.asked.add(info);
      FontPickerByCharacter.NeedFamily(info);
      fontLoading.IsLoadFontOnCheckSymbols = true;
    }
    return info.LoadFont(g_font_loader, this.manager, size, this.style, dpiX, dpiY, undefined, true);
  }
}
