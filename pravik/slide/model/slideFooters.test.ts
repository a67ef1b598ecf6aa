/*
 * Sets dates, footers and slide numbers on some or all slides, and checks the texts that the
 * slides then show. The slides take their placeholders from a layout that is built here with the
 * same helper as the placeholders on slides. A call of setFooters for "all" also decides what
 * slides added later begin with, while one for chosen slides does not. Parts that are named as
 * untouched stay as they are on slides that have them. Which slide is shown matters, since new
 * slides come behind it, so the tests go to a slide before they add or ask.
 */
import { beforeAll, expect, test } from 'vitest';
import { useFontPack } from '../../../tests/fontPack.ts';
import { box, openSlide, p } from '../../../tests/openedSlide.ts';
import { SlideLayoutType } from '../../common/base/codes/slides.ts';
import { docpostype_DrawingObjects } from '../../word/document/elementTypes.ts';
import { PresentationReader } from '../binary/PresentationReader.ts';
import { PresentationWriter } from '../binary/PresentationWriter.ts';
import { CPresentation } from './CPresentation.ts';
import type { SlideLayout } from './SlideLayout.ts';

beforeAll(useFontPack);

/**
 * The index is a 1 followed by the length of the type's name: 12 for "dt", 13 for "ftr" and 16 for
 * "sldNum". The kinds thus differ, and a placeholder on a slide has the same index as the one in
 * the layout.
 */
const holder = (type: string, paragraphs: string): string =>
  box(paragraphs, { placeholder: `<p:ph type="${type}" sz="quarter" idx="1${type.length}"/>` });
/**
 * The "#" stands only in the file. Slides show their own number in its place, so the words before
 * the field tell whether the text of the layout has come along.
 */
const numbered =
  '<a:p><a:r><a:rPr/><a:t>No. </a:t></a:r><a:fld id="{A}" type="slidenum"><a:rPr/><a:t>#</a:t></a:fld></a:p>';
const layout = holder('dt', p('')) + holder('ftr', p('')) + holder('sldNum', numbered);

/**
 * Texts stand in the order of the drawings on the slide, so the result also tells where a new
 * placeholder was put, not only what it says.
 */
const shown = ({ Slides }: CPresentation): string[] =>
  Slides.map(({ cSld }) => cSld.spTree.map((drawing) => drawing.getDocContent()!.GetText().trim()).join('|'));

test('slides get the placeholders of their layout for footers, in one step, and new ones begin with them', () => {
  const presentation = openSlide(box(p('text')), { layout });
  presentation.addSlide();
  const before = shown(presentation);
  presentation.setFooters({ hasNumber: true, footer: 'draft', date: { text: 'today' } }, 'all');
  presentation.addSlide();
  expect(shown(presentation)).toEqual(['text|today|draft|No. 1', 'today|draft|No. 2', 'today|draft|No. 3']);
  expect(presentation.getFooters()).toMatchObject({ hasNumber: true, footer: 'draft', date: { text: 'today' } });
  const chosen = presentation.Slides.slice(1);
  presentation.setFooters({ hasNumber: false, footer: 'last', date: { type: 'datetime4' } }, chosen);
  const last = expect.stringMatching(/^\w+ \d+, \d{4}\|last$/);
  expect(shown(presentation)).toEqual(['text|today|draft|No. 1', last, last]);
  // The three steps are the change on the chosen slides, the added slide and the first change on
  // all. Each counts as one, however many placeholders it touched. The state to compare with was
  // taken after the first slide was added, so that addition stays.
  for (let step = 0; step < 3; step++) presentation.Document_Undo();
  expect(shown(presentation)).toEqual(before);
  presentation.Document_Redo();
  expect(shown(presentation)).toEqual(['text|today|draft|No. 1', 'today|draft|No. 2']);
});

test('a footer of several lines keeps them when something else is shown, too', () => {
  const presentation = openSlide(holder('ftr', p('Company') + p('secret')), { layout });
  const footers = presentation.getFooters();
  expect(footers.footer).toBe('Company\nsecret');
  // Gives the footer back just as it was read, with only the number changed. The two lines are
  // read with "\n" between them but are two paragraphs on the slide, and they have to remain two.
  presentation.setFooters({ ...footers, hasNumber: true }, 'all');
  expect(shown(presentation)).toEqual(['Company\r\nsecret|No. 1']);
});

test('slides whose footers say something else are known, and keep that where only numbers are asked for', () => {
  const presentation = openSlide(box(p('text')), { layout });
  for (let count = 0; count < 3; count++) presentation.addSlide();
  const [first, same, other] = presentation.Slides;
  const footers = { hasNumber: false, date: null };
  presentation.setFooters({ ...footers, footer: 'Source: us' }, [first!, same!]);
  presentation.setFooters({ ...footers, footer: 'Source: them' }, [other!]);
  presentation.showSlide(0);
  const { Slides: slides } = presentation;
  // The second slide says the same as the first, which is shown, and the fourth has no footer, so
  // only the third has words of its own that would be lost. In the next check those very words are
  // asked for, and nothing is lost.
  expect(presentation.findOtherFooters({ ...footers, footer: 'Final' }, slides)).toEqual([other]);
  expect(presentation.findOtherFooters({ ...footers, footer: 'Source: them' }, slides)).toEqual([]);
  // Who wants the numbers alone leaves them their words.
  presentation.setFooters({ ...footers, hasNumber: true, footer: 'Source: us', untouched: ['footer'] }, 'all');
  // The third slide keeps its own words because the footer is untouched. The fourth had none, and
  // gets those that came with the call.
  expect(shown(presentation).slice(1)).toEqual(['Source: us|No. 2', 'Source: them|No. 3', 'Source: us|No. 4']);
});

test('new slides go on with the words of the others where numbers alone are added from a slide without them', () => {
  const presentation = openSlide(box(p('text')), { layout });
  const footers = { hasNumber: false, footer: 'Company', date: null };
  presentation.setFooters(footers, 'all');
  // In the first round there is no second slide from which "Company" could come, and the only
  // slide has just lost it. The new slide still has it, because it was the last footer given to
  // all; neither the change on one slide nor an untouched footer replaces it.
  for (const footer of [null, 'Source: us']) {
    presentation.setFooters({ ...footers, footer }, [presentation.Slides[0]!]);
    presentation.setFooters({ ...footers, hasNumber: true, footer, untouched: ['footer'] }, 'all');
    presentation.addSlide();
    expect(shown(presentation)[1]).toBe('Company|No. 2');
    // Goes back to the first slide, so that the slide added in the next round is again the second
    // one, which the check looks at.
    presentation.showSlide(0);
  }
});

test('slides, new ones too, go on with their dates and numbers where something else is added from a slide without them', () => {
  const presentation = openSlide(box(p('text')), { layout });
  presentation.addSlide();
  presentation.setFooters({ hasNumber: true, footer: null, date: { text: 'today' } }, 'all');
  presentation.showSlide(0);
  const bare = { hasNumber: false, footer: null, date: null };
  presentation.setFooters(bare, [presentation.Slides[0]!]);
  presentation.setFooters({ ...bare, footer: 'Company', untouched: ['date', 'hasNumber'] }, 'all');
  presentation.addSlide();
  // The order shows which slide is new. The added one comes behind the first and has its
  // placeholders in the order of the layout, while the older one, now third, got its footer behind
  // the date and number it already had.
  expect(shown(presentation)).toEqual(['text|Company', 'today|Company|No. 2', 'today|No. 3|Company']);
  // Without the list of untouched parts, the missing date and number are meant as such and go from
  // all slides.
  presentation.setFooters({ ...bare, footer: 'Company' }, 'all');
  expect(shown(presentation)).toEqual(['text|Company', 'Company', 'Company']);
});

test('slides keep dates of their own where something else is added', () => {
  const presentation = openSlide(box(p('text')), { layout });
  for (let count = 0; count < 2; count++) presentation.addSlide();
  const [first, second] = presentation.Slides;
  const footers = { hasNumber: false, footer: null, date: { text: '1 May' } };
  presentation.setFooters({ ...footers, date: { text: 'today' } }, 'all');
  presentation.setFooters(footers, [first!]);
  presentation.setFooters({ ...footers, date: { text: 'As of 31 March' } }, [second!]);
  presentation.showSlide(0);
  // The date in this call is that of the shown slide, "1 May". As it is untouched, it goes neither
  // to the other slides nor to new ones, which go on with "today", the last date that was meant
  // for all.
  presentation.setFooters({ ...footers, hasNumber: true, untouched: ['date', 'footer'] }, 'all');
  presentation.showSlide(2);
  presentation.addSlide();
  const others = ['today|No. 3', 'today|No. 4'];
  expect(shown(presentation)).toEqual(['text|1 May|No. 1', 'As of 31 March|No. 2', ...others]);
  presentation.setFooters({ ...footers, hasNumber: true }, 'all');
  expect(shown(presentation)[1]).toBe('1 May|No. 2');
});

test('a number within a footer goes on with its slide when something else is shown, too', () => {
  const presentation = openSlide(holder('ftr', numbered), { layout });
  presentation.setFooters({ ...presentation.getFooters(), hasNumber: true }, 'all');
  presentation.addSlide();
  // The move shows whether the number in the footer is still a field. Had it become plain text
  // when the footers were set again, the slide would say "No. 1" at its new place.
  presentation.moveSlide(0, 1);
  expect(shown(presentation)[1]).toBe('No. 2|No. 2');
});

test('a date has the language in which it was chosen, on new slides, too', () => {
  const presentation = openSlide(box(p('text')), { layout });
  const date = { type: 'datetime1', language: 1031 };
  // The type of the date is the same in both rounds and only the language changes, from American
  // English, 1033, to German, 1031. That alone has to count as a change, or the slide would keep
  // the first form.
  for (const language of [1033, 1031])
    presentation.setFooters({ hasNumber: false, footer: null, date: { ...date, language } }, 'all');
  presentation.addSlide();
  // An empty place for a date shows none.
  expect(openSlide(holder('dt', p(''))).getFooters().date).toBe(null);
  const german = expect.stringMatching(/^\d+\.\d+\.\d{4}$/);
  expect(shown(presentation).map((text) => text.replace('text|', ''))).toEqual([german, german]);
  expect(presentation.getFooters().date).toEqual(date);
  const dated =
    '<a:p><a:r><a:rPr/><a:t>As of </a:t></a:r><a:fld id="{A}" type="datetime1"><a:rPr/><a:t>#</a:t></a:fld></a:p>';
  const other = openSlide(holder('dt', dated));
  other.setFooters({ hasNumber: false, footer: null, date }, 'all');
  // Only the field takes the new language; the words before it belong to the slide and stay.
  expect(shown(other)).toEqual([expect.stringMatching(/^As of \d+\.\d+\.\d{4}$/)]);
});

test('titles that show nothing at their edges are left so by the next change and the next title, unlike those of sections', () => {
  const presentation = openSlide(box(p('text')), { layout });
  for (let count = 0; count < 2; count++) presentation.addSlide();
  const [title, section] = presentation.Slides;
  // Makes a layout that has everything from the real one through its prototype and only a type of
  // its own. Setting the type on the real layout would change it for all slides that share it.
  const layoutOf = (type: string): SlideLayout =>
    Object.assign(Object.create(title!.Layout) as SlideLayout, { type: SlideLayoutType[type]! });
  section!.Layout = layoutOf('secHead');
  title!.Layout = layoutOf('title');
  const footers = { hasNumber: false, footer: 'draft', date: null };
  presentation.setFooters({ ...footers, isNotOnTitles: true }, 'all');
  expect([shown(presentation), presentation.getFooters().isNotOnTitles]).toEqual([['text', 'draft', 'draft'], true]);
  presentation.addSlide(title!.Layout);
  expect(shown(presentation)).toEqual(['text', 'draft', 'draft', '']);
  // The added title slide is now the shown one, and it has no footers. Asked from there, the
  // option reads as false, although it was true on the slide before.
  expect(presentation.getFooters().isNotOnTitles).toBe(false);
});

test('slides whose layouts have no place for a footer are named, and those that show none anyway are not', () => {
  const presentation = openSlide(box(p('text')), { layout: holder('ftr', p('')) });
  const [slide] = presentation.Slides;
  const footers = { hasNumber: false, footer: 'draft', date: null };
  expect(presentation.setFooters(footers, 'all')).toEqual([]);
  // The result names the slides that could not get all that was asked for. The layout has a place
  // for the footer but none for a number, so the slide is named, yet it keeps its footer.
  expect(presentation.setFooters({ ...footers, hasNumber: true }, 'all')).toEqual([slide]);
  expect(shown(presentation)).toEqual(['text|draft']);
  slide!.Layout = Object.assign(Object.create(slide!.Layout) as SlideLayout, { type: SlideLayoutType['title']! });
  // As a title slide it is to show nothing, so the missing place for a number does not matter and
  // it is not named.
  expect(presentation.setFooters({ ...footers, hasNumber: true, isNotOnTitles: true }, 'all')).toEqual([]);
});

test('a number that comes from another slide is that of its new one', () => {
  const presentation = openSlide(holder('sldNum', numbered));
  presentation.duplicateSlide(0);
  const [first, second] = presentation.Slides;
  // The clipboard has a copy of its own.
  const copy = first!.cSld.spTree[0]!.copy();
  presentation.changeDrawings(0, () => second!.addToSpTreeToPos(1, copy.copy()));
  // The copied field counts for the slide on which it now stands, so it says 2 although it was
  // made on the first.
  expect(shown(presentation)).toEqual(['No. 1', 'No. 2|No. 2']);
});

// The cursor column is the number of steps to the right from the start. The whole number counts as
// one step, so 0 is before it and 1 behind it: "st" gives "1st", and one removal backwards takes
// all of it. The new paragraph leaves only a break in front, which the trimming of the shown text
// drops.
test.each<[what: string, cursor: number, edit: (presentation: CPresentation) => void, wanted: string]>([
  ['typed before it', 0, (presentation) => void presentation.EnterText('at '), 'at 1'],
  ['typed in it', 1, (presentation) => void presentation.EnterText('st'), '1st'],
  ['a new paragraph before it', 0, (presentation) => void presentation.AddNewParagraph(), '1'],
  ['removed', 1, (presentation) => void presentation.removeAtCursor(-1, false), ''],
])(
  'nobody writes into the number of a slide, and files have what stands beside it: %s',
  (_what, cursor, edit, wanted) => {
    const number = '<a:p><a:fld id="{A}" type="slidenum"><a:rPr/><a:t>#</a:t></a:fld></a:p>';
    const presentation = openSlide(holder('sldNum', number));
    presentation.enterContent(presentation.Slides[0]!.cSld.spTree[0]!.getDocContent()!, docpostype_DrawingObjects);
    presentation.onTarget('MoveCursorToStartPos', false);
    for (let left = cursor; left > 0; left--) presentation.onTarget('MoveCursorRight', false, false);
    edit(presentation);
    const read = new CPresentation();
    // Writes the slide and reads it into an empty presentation, so the text beside the number has
    // to survive in the file, too, and the number must not come back twice.
    new PresentationReader(read).Read(new PresentationWriter(presentation).write());
    read.Recalculate();
    expect([shown(presentation), shown(read)]).toEqual([[wanted], [wanted]]);
    presentation.Document_Undo();
    expect(shown(presentation)).toEqual(['1']);
  },
);
