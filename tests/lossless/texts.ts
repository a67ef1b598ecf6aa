/*
 * Writes random but repeatable markup for text documents. `write` gives an `Author` a source of
 * chance, the table `rules` and a maker such as `blocks`; the maker asks for elements by name and
 * type, and the rules shape those whose content has to fit together, often asking the author for
 * more in turn. `within` and `isWithin` tell rules what they stand in, which keeps links, controls
 * and tables from nesting in themselves. The finished string then goes through a row of
 * replacements, and `textFile` adds the styles and numbering that the rules refer to by fixed ids.
 */
import { type DocxParts, makeDocx } from '#converter/docx/testing/makeDocx.ts';
import { randomFrom } from '../fuzz/damage.ts';
import { Author, type Rule } from './markup.ts';

// Text documents that hold by chance whatever the standard lets them say.

const nothing: Rule = () => '';
const once =
  (type: string): Rule =>
  (author, name) =>
    author.once(name, type);
/**
 * For references whose target has a fixed id: `named('P1')` on `w:pStyle` gives `<w:pStyle
 * w:val="P1"/>`, which `styles` below defines.
 */
const named =
  (value: string): Rule =>
  (_author, name) =>
    `<${name} w:val="${value}"/>`;

/** The attributes of an element that stands in pairs: both ends have one number. */
const pair =
  (end: string, type: string): Rule =>
  (author, name) => {
    // One number is drawn for both ends and written over the id that the start got by itself. With
    // 12 this gives a start with `w:id="12"`, a run, and an end with `w:id="12"`; ends with
    // differing ids would not belong together.
    const id = author.next();
    const start = author.plain(name, type).replace(/ w:id="\d*"/, ` w:id="${id}"`);
    return `${start}${word(author)}<${end} w:id="${id}"/>`;
  };

const word = (author: Author): string => author.element('w:r', 'w:R');
/**
 * Joins one to three pieces, each made by a maker drawn anew. A maker that is listed twice, like
 * `word` in `inline`, has two chances to be drawn.
 */
const many = (author: Author, ...makers: readonly ((author: Author) => string)[]): string =>
  Array.from({ length: 1 + author.below(3) }, () => author.some(makers)(author)).join('');

const inline = (author: Author): string => {
  // An element asked for inside itself becomes a plain run. This ends the recursion, since
  // hyperlinks and controls fill themselves with `inline` again.
  const make = (name: string, type: string) => (): string =>
    author.isWithin(name) ? word(author) : author.element(name, type);
  return many(
    author,
    word,
    word,
    make('w:hyperlink', 'w:Hyperlink'),
    make('w:fldSimple', 'w:SimpleField'),
    make('w:sdt', 'w:SdtRun'),
    make('w:ins', 'w:RunTrackChange'),
    make('w:del', 'w:RunTrackChange'),
    make('w:bookmarkStart', 'w:Bookmark'),
    make('w:permStart', 'w:PermStart'),
    make('w:moveFromRangeStart', 'w:MoveBookmark'),
    make('w:moveToRangeStart', 'w:MoveBookmark'),
    make('m:oMath', 'm:OMath'),
    make('w:dir', 'w:DirContentRun'),
    make('w:smartTag', 'w:SmartTagRun'),
    make('w:customXml', 'w:CustomXmlRun'),
  );
};

/**
 * About one paragraph in nine holds nothing but an equation set on a line of its own; the others
 * go through the rule for `w:P`.
 */
const paragraph = (author: Author): string =>
  author.below(9)
    ? author.element('w:p', 'w:P')
    : `<w:p><m:oMathPara><m:oMathParaPr><m:jc m:val="${author.some(['left', 'right', 'center'])}"/></m:oMathParaPr>${author.element('m:oMath', 'm:OMath')}</m:oMathPara></w:p>`;
/**
 * Paragraphs stand at both ends, and each table or control is followed by one, so two tables never
 * touch. Inside itself an element gives an empty string and not a run, as a run cannot stand among
 * blocks.
 */
export const blocks = (author: Author): string => {
  const make = (name: string, type: string) => (): string =>
    author.isWithin(name) ? '' : author.element(name, type) + paragraph(author);
  return (
    paragraph(author) + many(author, paragraph, make('w:tbl', 'w:Tbl'), make('w:sdt', 'w:SdtBlock')) + paragraph(author)
  );
};

/** An element of which the standard says the attributes, and we what stands in it. */
const around =
  (type: string, properties: readonly (readonly [string, string])[], content: (author: Author) => string): Rule =>
  (author, name) => {
    // The type is used only for the attributes. Properties come before the content, where the
    // schema wants them, and both are made inside `within`, so that makers further down can find
    // `name` with `isWithin`.
    const opening = `<${name}${author.attributes(name, type)}`;
    const held = author.within(
      name,
      () => properties.map(([child, childType]) => author.element(child, childType)).join('') + content(author),
    );
    return `${opening}>${held}</${name}>`;
  };

/**
 * The space at the end tests that white space at the edge of a run is kept; `xml:space="preserve"`
 * is what makes it count.
 */
const text: Rule = (author, name) => `<${name} xml:space="preserve">${author.value('text')} </${name}>`;
/**
 * Serves controls in a line and controls around blocks alike: only the content differs, and
 * `w:SdtRun` is merely where the attributes are looked up.
 */
const control = (content: (author: Author) => string): Rule =>
  around(
    'w:SdtRun',
    [
      ['w:sdtPr', 'w:SdtPr'],
      ['w:sdtEndPr', 'w:SdtEndPr'],
    ],
    (author) => `<w:sdtContent>${content(author)}</w:sdtContent>`,
  );
const runOf = (author: Author): string => {
  // Deleted text has an element of its own, `w:delText`. The rule for `w:RunTrackChange` makes its
  // run inside `within`, which is how the deletion is seen from here.
  if (author.isWithin('w:del')) return `<w:delText>${author.value('text')}</w:delText>`;
  const element = (name: string, type: string) => (): string => author.element(name, type);
  // Symbols run from F010 to F089, since 10 to 89 is put after `F0`. A field is written whole:
  // whatever kind its first `w:fldChar` drew becomes `begin`, and instruction, separator, result
  // and end follow, so that no field stays open.
  return many(
    author,
    () => text(author, 'w:t'),
    () => text(author, 'w:t'),
    element('w:br', 'w:Br'),
    () => `<w:sym w:font="Wingdings" w:char="F0${10 + author.below(80)}"/>`,
    element('w:ptab', 'w:PTab'),
    element('w:ruby', 'w:Ruby'),
    () => author.some(['tab', 'noBreakHyphen', 'softHyphen', 'dayShort', 'monthLong'].map((name) => `<w:${name}/>`)),
    () =>
      `${author.element('w:fldChar', 'w:FldChar').replace(/"(separate|end)"/, '"begin"')}<w:instrText xml:space="preserve"> PAGE </w:instrText><w:fldChar w:fldCharType="separate"/><w:t>1</w:t><w:fldChar w:fldCharType="end"/>`,
  );
};

/**
 * Names and types without their prefix; `equation` adds it, so `f: 'F'` asks for `m:f` of type
 * `m:F`.
 */
const elements = {
  acc: 'Acc',
  bar: 'Bar',
  box: 'Box',
  borderBox: 'BorderBox',
  d: 'D',
  eqArr: 'EqArr',
  f: 'F',
  func: 'Func',
  groupChr: 'GroupChr',
  limLow: 'LimLow',
  limUpp: 'LimUpp',
  m: 'M',
  nary: 'Nary',
  phant: 'Phant',
  rad: 'Rad',
  sPre: 'SPre',
  sSub: 'SSub',
  sSubSup: 'SSubSup',
  sSup: 'SSup',
};
/**
 * One time in three it sets a structure between two letters, otherwise a single letter. Arguments
 * of structures call this again through the rule for `m:OMathArg`.
 */
const equation = (author: Author): string => {
  const letter = (): string => author.element('m:r', 'm:R');
  // Without this limit, structures within structures could go on without end.
  if (author.depth > 7) return letter();
  const [name, type] = author.some(Object.entries(elements));
  return author.below(3) ? letter() : `${letter()}${author.element(`m:${name}`, `m:${type}`)}${letter()}`;
};

/**
 * Each tracked change draws a new id, while author and date stay the same. The date already ends
 * in `Z`, so the replacement in `write` passes it by.
 */
const revision = (author: Author): string => ` w:id="${author.next()}" w:author="Ann" w:date="2024-05-06T07:08:09Z"`;

/**
 * Keys are names of elements, such as `w:tr`, or of types, such as `w:P`. Some rules depend on
 * each other: a table has two grid columns and two cells in each row, so everything that spans,
 * merges or skips cells gives nothing. In `w:ParaRPr` the repeated group keeps just its last
 * match, so an insertion mark directly followed by a deletion mark leaves only the deletion. The
 * ids P1, C1, T1 and 1 have to agree with `styles` and `numbering` below.
 */
const rules: Readonly<Record<string, Rule>> = {
  'w:P': around('w:P', [['w:pPr', 'w:PPr']], inline),
  // Either edition of the standard has a word of its own for these sides.
  'w:start': nothing,
  'w:end': nothing,
  'w:Ind': (author, name) => author.plain(name, 'w:Ind').replace(/ w:(start|end)(Chars)?="[^"]*"/g, ''),
  'w:TextDirection': (author, name) => `<${name} w:val="${author.some(['tbRl', 'btLr', 'lrTbV', 'tbRlV', 'tbLrV'])}"/>`,
  // An equation that shares its line with text is none of its own.
  'w:Underline': (author, name) => `<${name} w:val="${author.some(['dash', 'wave', 'words'])}" w:color="1F3864"/>`,
  'w:TabStop': (author) =>
    `<w:tab w:val="${author.some(['left', 'right', 'center', 'decimal', 'bar'])}" w:leader="dot" w:pos="${author.next() * 10}"/>`,
  'w:TblWidth': (author, name) => `<${name} w:w="${author.below(900)}" w:type="${author.some(['dxa', 'pct'])}"/>`,
  'w:TblLook': (_author, name) => `<${name} w:val="04A0"/>`,
  'w:TblPPr': (author, name) => author.plain(name, 'w:TblPPr').replace(/ w:tblp[XY]Spec="[^"]*"/g, ''),
  'w:ParaRPr': (author, name) =>
    author.once(name, 'w:ParaRPr').replace(/(<w:(?:ins|del|moveFrom|moveTo) [^>]*><\/w:\w+>)+/, '$1'),
  'w:R': around('w:R', [['w:rPr', 'w:RPr']], runOf),
  'w:Hyperlink': around('w:Hyperlink', [], inline),
  'w:SimpleField': around('w:SimpleField', [], word),
  'w:SdtRun': control(inline),
  'w:SdtBlock': control(paragraph),
  'w:RunTrackChange': (author, name) =>
    `<${name}${revision(author)}>${author.within(name, () => word(author))}</${name}>`,
  'w:DirContentRun': around('w:DirContentRun', [], word),
  'w:CustomXmlRun': around('w:CustomXmlRun', [['w:customXmlPr', 'w:CustomXmlPr']], word),
  'w:SmartTagRun': around('w:SmartTagRun', [['w:smartTagPr', 'w:SmartTagPr']], word),
  'w:RubyContent': (author, name) => `<${name}><w:r><w:t>${author.value('text')}</w:t></w:r></${name}>`,
  'w:Bookmark': pair('w:bookmarkEnd', 'w:Bookmark'),
  'w:PermStart': pair('w:permEnd', 'w:PermStart'),
  'w:moveFromRangeStart': pair('w:moveFromRangeEnd', 'w:MoveBookmark'),
  'w:moveToRangeStart': pair('w:moveToRangeEnd', 'w:MoveBookmark'),
  'w:RPr': once('w:RPr'),
  'w:RPrOriginal': once('w:RPrOriginal'),
  'w:ParaRPrOriginal': once('w:ParaRPrOriginal'),
  'w:TrPr': once('w:TrPr'),
  'w:TrPrBase': once('w:TrPrBase'),
  'w:FFData': once('w:FFData'),
  'w:tr': around(
    'w:Row',
    [
      ['w:tblPrEx', 'w:TblPrEx'],
      ['w:trPr', 'w:TrPr'],
    ],
    (author) => [0, 1].map(() => author.element('w:tc', 'w:Tc')).join(''),
  ),
  'w:tc': around('w:Tc', [['w:tcPr', 'w:TcPr']], paragraph),
  'w:tbl': (author) =>
    author.within(
      'w:tbl',
      () =>
        `<w:tbl>${author.element('w:tblPr', 'w:TblPr')}<w:tblGrid><w:gridCol w:w="2000"/><w:gridCol w:w="2000"/></w:tblGrid>${author.element('w:tr', 'w:Row')}${author.element('w:tr', 'w:Row')}</w:tbl>`,
    ),
  'w:sectPr': nothing,
  'w:printerSettings': nothing,
  'w:gridSpan': nothing,
  'w:hMerge': nothing,
  'w:vMerge': nothing,
  'w:gridBefore': nothing,
  'w:gridAfter': nothing,
  'w:wBefore': nothing,
  'w:wAfter': nothing,
  'w:pStyle': named('P1'),
  'w:rStyle': named('C1'),
  'w:tblStyle': named('T1'),
  'w:numId': named('1'),
  'w:ilvl': named('2'),
  'w:outlineLvl': named('3'),
  'w:Text': text,
  'm:t': (author) => `<m:t>${author.some(['x', 'y', '2', '+'])}</m:t>`,
  'm:OMath': (author, name) => `<${name}>${author.within(name, () => equation(author))}</${name}>`,
  'm:OMathArg': (author, name) =>
    `<${name}>${author.within(name, () => `${author.below(4) ? '' : '<m:argPr><m:argSz m:val="-1"/></m:argPr>'}${equation(author)}`)}</${name}>`,
  'm:R': (author, name) =>
    `<${name}>${author.within(name, () => author.element('m:rPr', 'm:RPR') + author.element('w:rPr', 'w:RPr'))}<m:t>${author.some(['x', 'y', '2', '+'])}</m:t></${name}>`,
  'm:Char': (author, name) => `<${name} m:val="${author.some(['(', '[', '|', '{'])}"/>`,
  'w:headerReference': nothing,
  'w:footerReference': nothing,
  'w:Language': (author, name) =>
    `<${name} w:val="${author.some(['de-DE', 'en-GB'])}" w:eastAsia="ja-JP" w:bidi="ar-SA"/>`,
};
export type Links = NonNullable<DocxParts['links']>;

/** Makes what parts of a document hold, with the relationships that they need. */
export function write(
  seed: number,
  make: (author: Author) => string,
  more: Readonly<Record<string, Rule>> = {},
): { text: string; links: Links } {
  const links: Record<string, readonly [string, string, boolean]> = {};
  // Only hyperlinks get a relationship; other elements get `undefined`. Ids count up from the
  // links made so far, `l0`, then `l1`, and the caller must put the returned `links` into the same
  // file as the text.
  const link = (element: string): string | undefined => {
    if (element !== 'w:hyperlink') return undefined;
    const id = `l${Object.keys(links).length}`;
    links[id] = ['hyperlink', `https://example.org/${id}`, true];
    return id;
  };
  // Rules in `more` win over the usual ones with the same key, which is how `partRules` brings
  // back the `w:sectPr` that is left out here.
  const made = make(new Author(randomFrom(seed), { ...rules, ...more }, link, (name) => name.startsWith('m:')));
  // Replacements work on the string, so they rely on how it is written: the patterns for switches
  // expect `<w:titlePg w:val="0"></w:titlePg>` and would miss a self-closed element. Some give a
  // value in place of another, as `none` becomes `accent2` for theme colours and `custom` becomes
  // `wave` for borders. An instruction `PAGE` becomes ` PAGE ` with spaces around it. Others take
  // out settings that only say a thing is off.
  const usual = made
    .replaceAll('T07:08:09"', 'T07:08:09Z"')
    .replace(/(w:\w*(?:themeColor|themeFill)=)"none"/g, '$1"accent2"')
    .replace(
      /(<w:(?:top|left|bottom|right|between|bar|bdr|insideH|insideV|tl2br|tr2bl)\b[^>]* w:val=)"custom"/g,
      '$1"wave"',
    )
    .replace(/(<w:\w+ [^>]*w:space=)"\d+"/g, '$1"7"')
    .replace(/(w:instr=)"([^"]*)"/g, '$1" $2 "')
    .replace(/ w:clear="none"| w:history="0"/g, '')
    .replace(/<w:(trackRevisions|evenAndOddHeaders|titlePg|rtlGutter|isLgl) w:val="0"><\/w:\w+>/g, '')
    .replace(/<w:compat>.*?<\/w:compat>/g, (compat) => compat.replace(/<w:\w+ w:val="0"><\/w:\w+>/g, ''))
    // Signs and runs of equations are as they are where nobody says so.
    .replace(/<m:(nor|lit|aln|opEmu|noBreak|diff|hide\w+|strike\w+|alnScr|maxDist|objDist) m:val="0"><\/m:\w+>/g, '');
  return { text: usual, links };
}

/**
 * The targets of the fixed style ids in `rules`, one for each type of style that is referred to.
 */
const styles = [
  ['paragraph', 'P1'],
  ['character', 'C1'],
  ['table', 'T1'],
]
  .map(([type, id]) => `<w:style w:type="${type}" w:styleId="${id}"><w:name w:val="${id}"/></w:style>`)
  .join('');
/**
 * List 1 rests on definition 0; paragraphs name the list, not the definition.
 */
const numbering =
  '<w:abstractNum w:abstractNumId="0"><w:lvl w:ilvl="0"><w:start w:val="1"/></w:lvl></w:abstractNum><w:num w:numId="1"><w:abstractNumId w:val="0"/></w:num>';

/**
 * Parts of the caller come last, so their own `styles` or `numbering` replaces the one given here.
 */
export const textFile = ({ body, parts = {}, ...more }: DocxParts): Uint8Array =>
  makeDocx({ body, parts: { styles, numbering, ...parts }, ...more });

/**
 * Shared by all calls of `write` and never set back, so styles get new ids even across seeds: S1,
 * S2 and so on.
 */
let count = 0;
/** The same for the parts beside the text, whose definitions have ids of their own. */
export const partRules: Readonly<Record<string, Rule>> = {
  'w:tblLook': nothing,
  'w:tblpPr': nothing,
  'w:ins': nothing,
  'w:del': nothing,
  'w:trPrChange': nothing,
  'w:footnote': nothing,
  'w:endnote': nothing,
  'w:rsids': nothing,
  'w:style': (author, name) => {
    const id = `S${++count}`;
    // Drops the id, the default mark and the name that chance gave, then writes id and name anew
    // at the front. With S1, `<w:style w:type="table">` becomes `<w:style w:type="table"
    // w:styleId="S1"><w:name w:val="S1"/>`. The name has to be the first child.
    return author
      .plain(name, 'w:Style')
      .replace(/ w:(styleId|default)="[^"]*"/g, '')
      .replace(/<w:name [^>]*><\/w:name>/, '')
      .replace(/^<w:style([^>]*)>/, `<w:style$1 w:styleId="${id}"><w:name w:val="${id}"/>`);
  },
  'w:basedOn': nothing,
  'w:next': nothing,
  'w:link': nothing,
  'w:styleLink': nothing,
  'w:numStyleLink': nothing,
  'w:pStyle': nothing,
  'w:rStyle': nothing,
  'w:tblStyle': nothing,
  'w:numPr': nothing,
  'w:numPicBullet': nothing,
  'w:lvlPicBulletId': nothing,
  'w:lvl': (author, name) => {
    // From 0 to 8, the nine levels that a list can have.
    const level = author.below(9);
    return author.plain(name, 'w:Lvl').replace(/ w:ilvl="\d+"/, ` w:ilvl="${level}"`);
  },
  'w:abstractNum': (author, name) => {
    // Calls `plain` and not `element`, to pass by the rule for `w:lvl`: its random levels could
    // give one number twice, while here they are 0 and 1.
    const levels = [0, 1].map((level) => author.plain('w:lvl', 'w:Lvl').replace(/ w:ilvl="\d+"/, ` w:ilvl="${level}"`));
    // The id 0 is the one that the rule for `w:num` refers to, and level 1 has to exist because
    // that rule overrides its start.
    return `<${name} w:abstractNumId="0"><w:multiLevelType w:val="multilevel"/>${levels.join('')}</${name}>`;
  },
  'w:Numbering': (author, name) =>
    `<${name}>${author.element('w:abstractNum', 'w:AbstractNum')}${author.element('w:num', 'w:Num')}</${name}>`,
  'w:num': (author, name) =>
    `<${name} w:numId="1"><w:abstractNumId w:val="0"/><w:lvlOverride w:ilvl="1">${author.element('w:startOverride', 'w:DecimalNumber')}</w:lvlOverride></${name}>`,
  'w:attachedTemplate': nothing,
  'w:mailMerge': nothing,
  'w:saveThroughXslt': nothing,
  'w:sectPr': (author, name) => author.plain(name, 'w:SectPr'),
};

/** What stands in the root of a part. */
export const content = (author: Author, name: string, type: string): string =>
  author.element(name, type).replace(/^<[^>]*>|<\/[^>]*>$/g, '');

/**
 * A rectangle of 720000 by 360000 EMU, which is 20 by 10 mm at 36000 EMU to the millimetre.
 * `wp:extent` in `placeRules` repeats the size and should change together with it.
 */
const shape =
  '<a:graphic><a:graphicData uri="http://schemas.microsoft.com/office/word/2010/wordprocessingShape"><wps:wsp><wps:cNvSpPr/><wps:spPr><a:xfrm><a:off x="0" y="0"/><a:ext cx="720000" cy="360000"/></a:xfrm><a:prstGeom prst="rect"><a:avLst/></a:prstGeom></wps:spPr><wps:bodyPr/></wps:wsp></a:graphicData></a:graphic>';
export const placeRules: Readonly<Record<string, Rule>> = {
  'a:graphic': () => shape,
  'wp:extent': () => '<wp:extent cx="720000" cy="360000"/>',
  'wp:cNvGraphicFramePr': (author, name) =>
    `<${name}><a:graphicFrameLocks noChangeAspect="${author.below(2)}" noMove="1"/></${name}>`,
};

/** A drawing, which says where it stands and how text goes around it. */
export const drawing = (author: Author): string => {
  // Three drawings in four float as `wp:anchor`; the rest stand in the line as `wp:inline`.
  const isFloating = author.below(4) > 0;
  return `<w:r><w:drawing>${author.element(isFloating ? 'wp:anchor' : 'wp:inline', isFloating ? 'wp:Anchor' : 'wp:Inline')}</w:drawing></w:r>`;
};
