import { editor } from '../../common/base/globals.ts';
import { g_dKoef_pt_to_mm } from '../../common/base/units.ts';
import { CSearchSettings } from '../../common/search/CSearchSettings.ts';
import { textsOf } from '../../common/shapes/objects/text/drawingTexts.ts';
import { SoughtPattern, SoughtText } from '../../common/text/SoughtText.ts';
import { wholeWordsIn } from '../../common/text/wholeWords.ts';
import type { PdfRect } from '../library/types.ts';
import type { CPDFDoc } from '../model/CPDFDoc.ts';
import type { CPDFPage } from '../model/CPDFPage.ts';
import { type MarkedPlaces, overlaps } from '../model/pdfRedacts.ts';
import type { MarkedThing } from '../save/markedThings.ts';
import { division } from './PdfSelection.ts';

interface Match {
  readonly page: CPDFPage;
  readonly text: string;
  readonly start: number;
  readonly count: number;
  /** It doesn't stand in the text of the page. */
  readonly isBeside: boolean;
  /** It stands in something that lies over the page. */
  readonly thing: Omit<MarkedThing, 'words'> | null;
  /** Where it stands; null until that is known. */
  rects: readonly PdfRect[] | null;
}

/** So many letters around a result are told with it. */
const lettersAround = 30;
const maybeDivided = `(?:${division})?`;

function patternOf({ Text, MatchCase }: CSearchSettings): RegExp {
  const sought = new SoughtText(Text.trim());
  const letters = Array.from(sought.text, (letter) => {
    if (/\s/.test(letter)) return '\\s+';
    // At the end of a line, a hyphen may be the one that divides the word there.
    return letter === '-' ? `(?:${sought.patternOf(letter)}[\\r\\n]*|${division})` : sought.patternOf(letter);
  });
  return new SoughtPattern(
    letters.join(maybeDivided).replaceAll(`\\s+${maybeDivided}\\s+`, '\\s+'),
    MatchCase ? 'gu' : 'giu',
  );
}

/** What is said beside the text of a page. */
interface BesideText extends Pick<Match, 'text' | 'thing'> {
  readonly rects: readonly PdfRect[];
}

/** The texts of drawings on a page, with the places of these. */
const addedTexts = ({ cSld }: CPDFPage): BesideText[] =>
  cSld.spTree.flatMap((drawing) => {
    const { x, y, extX, extY } = drawing;
    const [left, top, right, bottom] = [x, y, x + extX, y + extY].map((value) => value / g_dKoef_pt_to_mm);
    const rect: PdfRect = [left!, top!, right!, bottom!];
    return Array.from(textsOf([drawing]), (content) => ({
      text: content.GetText({ ParaSeparator: '\n' }),
      rects: [rect],
      thing: { kind: 'drawing', key: drawing.GetId() },
    }));
  });

/** What fields, notes, remarks and the titles of links say. */
async function noteTexts(document: CPDFDoc, page: CPDFPage): Promise<BesideText[]> {
  const { source } = page;
  if (!source) return [];
  const { said } = await document.getPageNotes(source);
  if (!document.remarks.has(`${source.file}:${source.index}`)) await document.loadRemarks(source);
  const gone = new Set(document.changedRemarksOf(source).flatMap(({ place, text }) => (text === null ? [place] : [])));
  const known = said.filter(({ place }) => !gone.has(place));
  // People see numbers and dates with the format of their field.
  const texts = document.fieldsOf(page).filter(({ kind }) => kind === 'text');
  const shown = new Map(texts.map((field) => [field.record!.index, field.shown]));
  const notes = known.map(({ text: own, place, rect, isDrawn }): BesideText => {
    const more = shown.get(place);
    const text = more && !own.includes(more) ? `${own}\n${more}` : own;
    return { text, rects: [rect], thing: isDrawn ? null : { kind: 'note', key: String(place) } };
  });
  const remarks = document.remarksOf(document.GetSlideIndex(page)).map((remark): BesideText => {
    const { said: text, rects, place, added, answer } = remark;
    const own = added ?? answer;
    return { text, rects, thing: own ? { kind: 'remark', key: own.time } : { kind: 'note', key: String(place) } };
  });
  return [...notes, ...remarks];
}

/** Finds a text on the pages of a PDF file. These are read for the first search, one after the other. */
export class PdfSearch {
  private settings = new CSearchSettings();
  private matches: Match[] = [];
  /** What was searched: other pages and texts are searched anew. */
  private searched = '';
  private current = -1;
  private isDone = true;
  private running: Promise<void> = Promise.resolve();
  isShown = true;
  /** So many pages are pictures, whose words can't be found. */
  private pictures = 0;

  constructor(private readonly document: CPDFDoc) {}

  /** Goes to the next result, or begins a search. While that goes on, there may be some. */
  find(settings: CSearchSettings, isForward: boolean): boolean {
    const { Text, MatchCase, WholeWords } = this.settings;
    const isSame =
      settings.Text === Text &&
      settings.MatchCase === MatchCase &&
      settings.WholeWords === WholeWords &&
      this.searched === this.searchable;
    this.isShown = true;
    if (!isSame || !this.isDone) {
      this.running = this.start(settings);
      return true;
    }
    if (this.matches.length === 0) return false;
    this.select((this.current + (isForward ? 1 : -1) + this.matches.length) % this.matches.length);
    return true;
  }

  private get searchable(): string {
    const { pdfPages: pages, fields, addedRemarks, changedRemarks, appliedRedactsData: redacts } = this.document;
    const texts = pages.map((page) => [page.GetId(), ...addedTexts(page).map(({ text }) => text)].join());
    const remarks = JSON.stringify([addedRemarks, changedRemarks]);
    return [texts, fields.map(({ value }) => value), remarks, redacts.map(({ redactId }) => redactId)].join();
  }

  /** Looks through all pages, from the current one on. The first result is shown as soon as it is found. */
  private async start({ Text, MatchCase, WholeWords }: CSearchSettings): Promise<void> {
    const settings = Object.assign(new CSearchSettings(), { Text, MatchCase, WholeWords });
    this.settings = settings;
    this.searched = this.searchable;
    this.matches = [];
    this.current = -1;
    this.isDone = false;
    const picturesBefore = this.pictures;
    let pictures = 0;
    const { document } = this;
    const { pdfPages: pages, CurPage: first } = document;
    const pattern = Text.trim() ? patternOf(settings) : null;
    for (const page of pattern ? [...pages.slice(first), ...pages.slice(0, first)] : []) {
      const found = await this.searchPage(page, pattern!);
      const isPicture = await this.isPicture(page);
      // Somebody looks for another text by now.
      if (this.settings !== settings) return;
      this.matches.push(...found);
      if (isPicture) pictures++;
      if (found.length && this.current < 0) this.select(0);
    }
    this.isDone = true;
    if (pattern) this.pictures = pictures;
    if (this.pictures > picturesBefore) editor?.sendEvent('kwe_onPdfPicturesUnsearched', this.pictures);
    const shown = this.matches[this.current];
    const placeOf = ({ page }: Match): number => document.GetSlideIndex(page);
    this.matches.sort(
      (one, other) =>
        placeOf(one) - placeOf(other) || Number(one.isBeside) - Number(other.isBeside) || one.start - other.start,
    );
    this.current = shown ? this.matches.indexOf(shown) : -1;
    this.tellCurrent();
    if (this.isListWanted) this.tellTexts();
    document.Redraw();
  }

  /** Scanned pages have no text. */
  private async isPicture({ source }: CPDFPage): Promise<boolean> {
    const { document } = this;
    return source !== null && !document.knownText(source).trim() && (await document.getPageNotes(source)).hasPictures;
  }

  private async searchPage(page: CPDFPage, pattern: RegExp): Promise<Match[]> {
    const { document, settings } = this;
    const matchesIn = (text: string, beside: BesideText | null): Match[] => {
      const isWhole = wholeWordsIn(text);
      return Array.from(text.matchAll(pattern)).flatMap(({ index: start, 0: match }) => {
        if (!match || (settings.WholeWords && !isWhole(start, start + match.length))) return [];
        const { rects = null, thing = null } = beside ?? {};
        return [{ page, text, start, count: match.length, isBeside: beside !== null, rects, thing }];
      });
    };
    const added = addedTexts(page).flatMap((one) => matchesIn(one.text, one));
    const found = page.source ? matchesIn(await document.getPageText(page.source), null) : [];
    found.push(...(await noteTexts(document, page)).flatMap((one) => matchesIn(one.text, one)));
    const black = document.blackRectsOf(document.GetSlideIndex(page));
    if (!found.length || !black.length) return [...found, ...added];
    // What is blacked out is not there any more.
    await this.place(found, page);
    const isBlack = ({ rects }: Match): boolean => rects!.some((rect) => black.some((area) => overlaps(area, rect)));
    return [...found.filter((match) => !isBlack(match)), ...added];
  }

  /** Finds out where results stand. */
  private async place(matches: readonly Match[], page: CPDFPage): Promise<void> {
    const unknown = matches.filter(({ rects }) => rects === null);
    const { library } = this.document;
    if (!unknown.length || !library || !page.source) return;
    const { file, index } = page.source;
    const places = unknown.map(({ start, count }) => [start, count] as const);
    const rects = await library.ask('textRects', [file, index, places]).catch(() => []);
    for (const [at, match] of unknown.entries()) match.rects = rects[at] ?? [];
  }

  private tellCurrent(): void {
    editor?.sendEvent('kwe_onSetSearchCurrent', Math.max(0, this.current), this.matches.length);
  }

  select(index: number): void {
    const match = this.matches[index];
    if (!match) return;
    this.current = index;
    this.tellCurrent();
    void this.place([match], match.page).then(() => {
      const { document } = this;
      const page = document.GetSlideIndex(match.page);
      const [rect] = match.rects ?? [];
      if (this.matches[this.current] !== match || page < 0) return;
      document.turnToPage(page);
      const [left, top, , bottom] = (rect ?? [0, 0, 0, 0]).map((value) => value * g_dKoef_pt_to_mm);
      document.DrawingDocument?.m_oWordControl.showPlace(left!, top!, bottom! - top!, page);
      document.Redraw();
    });
  }

  /** Marks results to be blacked out: all, or the current one, from which it goes on to the next. */
  async mark(isAll: boolean): Promise<void> {
    await this.running;
    const { document, current, matches } = this;
    if (document.isReadOnly) return;
    const marked = isAll ? matches : matches.slice(current, current + 1);
    const pages = [...new Set(marked.map(({ page }) => page))];
    const areas: MarkedPlaces[] = [];
    for (const page of pages) {
      const here = marked.filter((match) => match.page === page);
      await this.place(here, page);
      const index = document.GetSlideIndex(page);
      const places = here.flatMap(({ rects, thing }) => (thing ? [] : (rects ?? [])));
      // A field may say it more than once.
      areas.push([index, [...new Map(places.map((rect) => [rect.join(), rect])).values()]]);
      const things = new Map(here.flatMap((match) => (match.thing ? [[match.thing.key, match]] : [])));
      for (const { thing, rects, text, start, count } of things.values())
        areas.push([index, rects ?? [], { ...thing!, words: text.slice(start, start + count) }]);
    }
    document.markPages(areas);
    if (isAll) editor?.sendEvent('kwe_onPdfTextMarked', marked.length, this.pictures);
    else if (matches.length > 1) this.select((current + 1) % matches.length);
  }

  end(): void {
    this.settings = new CSearchSettings();
    this.matches = [];
    this.current = -1;
    this.isDone = true;
    this.document.Redraw();
  }

  /** The places of results on a page, in points. */
  rectsOf(page: CPDFPage): { rects: readonly PdfRect[]; isCurrent: boolean }[] {
    const here = this.isShown ? this.matches.filter((match) => match.page === page) : [];
    if (here.some(({ rects }) => rects === null))
      void this.place(here, page).then(() => {
        const index = this.document.GetSlideIndex(page);
        if (index >= 0) this.document.Redraw(index, index);
      });
    return here.map((match) => ({ rects: match.rects ?? [], isCurrent: match === this.matches[this.current] }));
  }

  // The texts around the results, for a list of them

  private isListWanted = false;

  startTexts(): void {
    this.isListWanted = true;
    if (this.isDone) this.tellTexts();
  }

  private tellTexts(): void {
    this.isListWanted = false;
    const pack = this.matches.map(({ text, start, count }, index) => {
      const part = (from: number, to: number): string => text.slice(Math.max(0, from), to).replace(/\s+/g, ' ');
      const end = start + count;
      return [
        String(index),
        [part(start - lettersAround, start), part(start, end), part(end, end + lettersAround)],
      ] as const;
    });
    editor?.sendEvent('kwe_onStartTextAroundSearch');
    editor?.sendEvent('kwe_onGetTextAroundSearchPack', pack);
    editor?.sendEvent('kwe_onEndTextAroundSearch');
  }
}
