/*
 * Gathers the words that a document holds outside its running text, sorted by place, and tells
 * which places contain what a search looks for. The lists for all places are built first, from one
 * walk over paragraphs, fields, drawings and tables, and only then is a search with the caller's
 * settings tried on each text. A place is reported by its key in that record, once, however many
 * of its texts match.
 */
import { fieldtype_HYPERLINK } from '../../common/base/codes/fieldTypes.ts';
import { para_Hyperlink, para_Math } from '../../common/base/codes/paraItems.ts';
import { CChartSpace } from '../../common/charts/model/CChartSpace.ts';
import type { CSearchSettings } from '../../common/search/CSearchSettings.ts';
import { withMembers } from '../../common/shapes/objects/CGroupShape.ts';
import type { CDocument } from '../document/CDocument.ts';
import type { ParaHyperlink } from '../fields/ParaHyperlink.ts';
import type { ParaMath } from '../math/ParaMath.ts';
import { allItems } from '../paragraph/items/itemWalks.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import { CDocumentSearch } from './CDocumentSearch.ts';

/** Where a document says things beside its text: a search goes past them, and so does "Replace all". */
export type PlaceBesideText = PlaceInDocument | PlaceBesideCells;
/**
 * These are the keys of the record that wordsBesideText returns, so a place added here does not
 * compile until it has its list there.
 */
type PlaceInDocument =
  'equations' | 'comments' | 'links' | 'codes' | 'descriptions' | 'authors' | 'properties' | 'headers' | 'drawings';
/**
 * findBesideText yields none of these, as its record has only the places in a document.
 */
type PlaceBesideCells = 'sheets' | 'names' | 'otherSheets' | 'otherCells';

/**
 * Gaps are allowed, so that the lists can take optional values as they come; findBesideText skips
 * them along with empty texts.
 */
type Words = readonly (string | null | undefined)[];

/** Codes that say words of people themselves: an index and its like have them again as soon as they are updated. */
const codeWithWords = /^\s*(?:XE|TC|TA|IF|QUOTE|SET|ASK|FILLIN)\s+(.*)/is;

/** What a chart has from its cells. */
const dataOf = (chart: CChartSpace): Words =>
  chart.getAllSeries().flatMap((series) => {
    const names = series.getCategories();
    // Categories can have several levels, each with its own values; where there are none, the
    // empty list keeps the spread below from failing.
    const levels = names?.getLevels()?.multiLvlStrCache?.lvl ?? [];
    return [series.tx?.getText(), ...(names?.getValues() ?? []), ...levels.flatMap((level) => level.getValues())];
  });

/** The letters that an equation shows, without the signs that hold its parts together when it is written in a line. */
function lettersOf({ Root }: ParaMath): string[] {
  const letters: string[] = [];
  let last: ParaRun | undefined;
  Root.CheckRunContent((run) => {
    // Runs side by side show one text.
    const isNext = last !== undefined && run.Parent?.Content[run.GetPosInParent() - 1] === last;
    // Each run visited leaves the text of its stretch as the last entry, so pop takes back just
    // what this run continues. Runs "a" and "b" side by side and "c" elsewhere give ["ab", "c"]:
    // "ab" is found though it is split, and "bc" is not.
    letters.push((isNext ? letters.pop()! : '') + run.GetTextOfElement(false).GetText());
    last = run;
    return false;
  });
  return letters;
}

function wordsBesideText(document: CDocument): Record<PlaceInDocument, Words> {
  const { Core, App, CustomProperties } = document.information;
  const remarks = document.getCommentsData().flatMap((data) => [data, ...data.m_aReplies]);
  const paragraphs = document.getParagraphsOfAllTexts({ All: true });
  const items = paragraphs.flatMap(({ Content }) => [...allItems(Content)]);
  const links = items.filter((item): item is ParaHyperlink => item.Type === para_Hyperlink);
  const fields = document.getAllFields();
  // A link can be an item of a paragraph or a field with a code; both kinds go into the same list,
  // with the click targets of drawings.
  const linkFields = fields.filter((field) => field.CheckType(fieldtype_HYPERLINK));
  const runs = items.filter((item): item is ParaRun => item.IsRun());
  const drawings = document.getDescribedDrawings().flatMap(withMembers);
  const targets = drawings.flatMap((drawing) => drawing.getClickLink() ?? []);
  const tables = document.getAllTexts().flatMap((text) => text.GetAllTables({ All: true }, []));
  const equations = items.filter((item): item is ParaMath => item.Type === para_Math);
  // For codes, only what follows the keyword counts: XE "Berlin" gives "Berlin" with its quotes,
  // while PAGE gives undefined. A custom property is sought as it is written, so 0 becomes "0" and
  // a missing value an empty text.
  return {
    equations: equations.flatMap(lettersOf),
    comments: remarks.map(({ m_sText }) => m_sText),
    links: [
      ...links.flatMap(({ Value, url, ToolTip }) => [Value && url, ToolTip]),
      ...linkFields.map((field) => field.GetInstructionLine()),
      ...targets.flatMap(({ id, tooltip }) => [id, tooltip]),
    ],
    codes: fields.map((field) => codeWithWords.exec(field.GetInstructionLine())?.[1]),
    descriptions: [
      ...drawings.flatMap((drawing) => [drawing.getTitle(), drawing.getDescription()]),
      ...tables.flatMap(({ Pr: { TableCaption, TableDescription } }) => [TableCaption, TableDescription]),
    ],
    authors: [
      Core.creator,
      Core.lastModifiedBy,
      ...remarks.map(({ m_sUserName }) => m_sUserName),
      ...runs.map((run) => run.GetReviewInfo()?.GetUserName()),
    ],
    properties: [
      ...[Core.title, Core.subject, Core.keywords, Core.description, Core.category, App.Company, App.Manager],
      ...CustomProperties.properties.map((property) => String(property.kwe_getValue() ?? '')),
    ],
    headers: document.SectionsInfo.getUnshown().flatMap(({ Content }) =>
      Content.GetAllParagraphs({ All: true }, []).map((one) => one.GetText()),
    ),
    drawings: drawings.flatMap((drawing) => (drawing instanceof CChartSpace ? dataOf(drawing) : [])),
  };
}

/** Where a text stands that has just been replaced: whoever takes out a name wants to know. */
export function findBesideText(document: CDocument, settings: CSearchSettings): PlaceBesideText[] {
  const search = new CDocumentSearch(document);
  search.Set(settings);
  // The first match settles a place, and the places keep the order of the record, from equations
  // to drawings.
  const found = Object.entries(wordsBesideText(document)).filter(([, words]) =>
    words.some((text) => text && search.isIn(text)),
  );
  // Object.entries widens the keys to string, hence the cast.
  return found.map(([place]) => place as PlaceBesideText);
}
