// Writes pravik/common/numbers/cultures.ts: how each language of office files writes numbers, money and dates. Beside it,
// ombrel/apps/common/main/lib/util/languageNames.ts has what each calls itself: browsers know but some of them.
// The facts come from this machine's Intl, so the result differs a little with the version of Node that runs the
// script; therefore the table is kept in the project, and the script is run by hand when it shall follow newer data.
import { writeFileSync } from 'node:fs';
import { root } from './install.mjs';

// The language ids of office files, each row one primary language: the part below 0x400, then a name for each value of
// the part above it ("-" for none). Names that differ from today's language tags follow "=".
const languages = `
01 ar-SA ar-IQ ar-EG ar-LY ar-DZ ar-MA ar-TN ar-OM ar-YE ar-SY ar-JO ar-LB ar-KW ar-AE ar-BH ar-QA
02 bg-BG
03 ca-ES ca-ES-valencia
04 zh-TW zh-CN zh-HK zh-SG zh-MO
05 cs-CZ
06 da-DK
07 de-DE de-CH de-AT de-LU de-LI
08 el-GR
09 en-US en-GB en-AU en-CA en-NZ en-IE en-ZA en-JM en-029=en-DM en-BZ en-TT en-ZW en-PH en-ID en-HK en-IN en-MY en-SG en-AE
0A es-ES_tradnl=es-ES es-MX es-ES es-GT es-CR es-PA es-DO es-VE es-CO es-PE es-AR es-EC es-CL es-UY es-PY es-BO es-SV es-HN es-NI es-PR es-US es-419 es-CU
0B fi-FI
0C fr-FR fr-BE fr-CA fr-CH fr-LU fr-MC fr-029=fr-GP fr-RE fr-CD fr-SN fr-CM fr-CI fr-ML fr-MA fr-HT
0D he-IL
0E hu-HU
0F is-IS
10 it-IT it-CH
11 ja-JP
12 ko-KR
13 nl-NL nl-BE
14 nb-NO nn-NO
15 pl-PL
16 pt-BR pt-PT
17 rm-CH
18 ro-RO ro-MD
19 ru-RU ru-MD
1A hr-HR sr-Latn-CS=sr-Latn-RS sr-Cyrl-CS=sr-Cyrl-RS hr-BA bs-Latn-BA sr-Latn-BA sr-Cyrl-BA bs-Cyrl-BA sr-Latn-RS sr-Cyrl-RS sr-Latn-ME sr-Cyrl-ME
1B sk-SK
1C sq-AL
1D sv-SE sv-FI
1E th-TH
1F tr-TR
20 ur-PK ur-IN
21 id-ID
22 uk-UA
23 be-BY
24 sl-SI
25 et-EE
26 lv-LV
27 lt-LT
28 tg-Cyrl-TJ
29 fa-IR
2A vi-VN
2B hy-AM
2C az-Latn-AZ az-Cyrl-AZ
2D eu-ES
2E hsb-DE dsb-DE
2F mk-MK
30 st-ZA
31 ts-ZA
32 tn-ZA tn-BW
33 ve-ZA
34 xh-ZA
35 zu-ZA
36 af-ZA
37 ka-GE
38 fo-FO
39 hi-IN
3A mt-MT
3B se-NO se-SE se-FI smj-NO smj-SE sma-NO sma-SE sms-FI smn-FI
3C - ga-IE
3D yi-001=yi-UA
3E ms-MY ms-BN
3F kk-KZ
40 ky-KG
41 sw-KE
42 tk-TM
43 uz-Latn-UZ uz-Cyrl-UZ
44 tt-RU
45 bn-IN bn-BD
46 pa-IN pa-Arab-PK
47 gu-IN
48 or-IN
49 ta-IN ta-LK
4A te-IN
4B kn-IN
4C ml-IN
4D as-IN
4E mr-IN
4F sa-IN
50 mn-MN mn-Mong-CN mn-Mong-MN
51 bo-CN - dz-BT
52 cy-GB
53 km-KH
54 lo-LA
55 my-MM
56 gl-ES
57 kok-IN
58 mni-IN
59 sd-Deva-IN sd-Arab-PK
5A syr-SY
5B si-LK
5C chr-Cher-US
5D iu-Cans-CA iu-Latn-CA
5E am-ET
5F tzm-Arab-MA tzm-Latn-DZ - tzm-Tfng-MA
60 ks-Arab ks-Deva-IN
61 ne-NP ne-IN
62 fy-NL
63 ps-AF
64 fil-PH
65 dv-MV
67 ff-NG ff-Latn-SN
68 ha-Latn-NG
6A yo-NG
6B quz-BO=qu-BO quz-EC=qu-EC quz-PE=qu-PE
6C nso-ZA
6D ba-RU
6E lb-LU
6F kl-GL
70 ig-NG
71 kr-NG
72 om-ET
73 ti-ET ti-ER
74 gn-PY
75 haw-US
76 la-VA
77 so-SO
78 ii-CN
7A arn-CL
7C moh-CA
7E br-FR
80 ug-CN
81 mi-NZ
82 oc-FR
83 co-FR
84 gsw-FR
85 sah-RU
87 rw-RW
88 wo-SN
8C prs-AF=fa-AF
91 gd-GB
92 ku-Arab-IQ=ckb-IQ
`;

// Languages named without a country.
const neutral = `0001 ar-SA 0002 bg-BG 0003 ca-ES 0004 zh-CN 0005 cs-CZ 0006 da-DK 0007 de-DE 0008 el-GR 0009 en-US 000A es-ES
000B fi-FI 000C fr-FR 000D he-IL 000E hu-HU 000F is-IS 0010 it-IT 0011 ja-JP 0012 ko-KR 0013 nl-NL 0014 nb-NO
0015 pl-PL 0016 pt-BR 0018 ro-RO 0019 ru-RU 001A hr-HR 001B sk-SK 001C sq-AL 001D sv-SE 001E th-TH 001F tr-TR
0020 ur-PK 0021 id-ID 0022 uk-UA 0023 be-BY 0024 sl-SI 0025 et-EE 0026 lv-LV 0027 lt-LT 0029 fa-IR 002A vi-VN
002B hy-AM 002D eu-ES 002F mk-MK 0036 af-ZA 0037 ka-GE 0039 hi-IN 003C ga-IE 003E ms-MY 003F kk-KZ 0041 sw-KE`;

const currencies = {
  USD: 'US PR SV EC',
  EUR: 'DE AT LU FR ES BE IE IT NL FI PT GR SK SI EE LV LT MT MC RE GP HR VA ME',
  GBP: 'GB',
  CHF: 'CH LI',
  ...{ SAR: 'SA', IQD: 'IQ', EGP: 'EG', LYD: 'LY', DZD: 'DZ', MAD: 'MA', TND: 'TN', OMR: 'OM', YER: 'YE', SYP: 'SY' },
  ...{ JOD: 'JO', LBP: 'LB', KWD: 'KW', AED: 'AE', BHD: 'BH', QAR: 'QA', BGN: 'BG', TWD: 'TW', CNY: 'CN', HKD: 'HK' },
  ...{ SGD: 'SG', MOP: 'MO', CZK: 'CZ', DKK: 'DK FO GL', AUD: 'AU', CAD: 'CA', NZD: 'NZ', ZAR: 'ZA', JMD: 'JM' },
  ...{ XCD: 'DM', BZD: 'BZ', TTD: 'TT', PHP: 'PH', IDR: 'ID', INR: 'IN', MYR: 'MY', MXN: 'MX', GTQ: 'GT', CRC: 'CR' },
  ...{ PAB: 'PA', DOP: 'DO', VES: 'VE', COP: 'CO', PEN: 'PE', ARS: 'AR', CLP: 'CL', UYU: 'UY', PYG: 'PY', BOB: 'BO' },
  ...{ HNL: 'HN', NIO: 'NI', CUP: 'CU', CDF: 'CD', XOF: 'SN CI ML', XAF: 'CM', HTG: 'HT', ILS: 'IL', HUF: 'HU' },
  ...{ ISK: 'IS', JPY: 'JP', KRW: 'KR', NOK: 'NO', PLN: 'PL', BRL: 'BR', RON: 'RO', MDL: 'MD', RUB: 'RU', RSD: 'RS' },
  ...{ BAM: 'BA', ALL: 'AL', SEK: 'SE', THB: 'TH', TRY: 'TR', PKR: 'PK', UAH: 'UA', BYN: 'BY', TJS: 'TJ', IRR: 'IR' },
  ...{ VND: 'VN', AMD: 'AM', AZN: 'AZ', MKD: 'MK', BWP: 'BW', GEL: 'GE', BND: 'BN', KZT: 'KZ', KGS: 'KG', KES: 'KE' },
  ...{ TMT: 'TM', UZS: 'UZ', BDT: 'BD', LKR: 'LK', MNT: 'MN', BTN: 'BT', KHR: 'KH', LAK: 'LA', MMK: 'MM', ETB: 'ET' },
  ...{ NPR: 'NP', AFN: 'AF', MVR: 'MV', NGN: 'NG', ERN: 'ER', SOS: 'SO', RWF: 'RW' },
};
const currencyOf = new Map(
  Object.entries(currencies).flatMap(([currency, regions]) => regions.split(' ').map((region) => [region, currency])),
);

// What users of these languages are used to and Intl tells otherwise.
const corrections = {
  'en-US': { CurrencyNegativePattern: 0 },
  'fr-CA': { CurrencyNegativePattern: 15, TimeSeparator: ':' },
  'ja-JP': { CurrencySymbol: '¥' },
  'ko-KR': { ShortDatePattern: '531', DateSeparator: '-' },
};

const calendar = { calendar: 'gregory', numberingSystem: 'latn', timeZone: 'UTC' };
// Marks of writing direction belong to running text, and one kind of blank is enough.
const clean = (text) => text.replace(/[\u061c\u200e\u200f]/g, '').replace(/[\u00a0\u202f\u2009]/g, '\u00a0');
const plain = (text) => clean(text).replaceAll('\u00a0', ' ').trim();
const part = (parts, type) => plain(parts.find((candidate) => candidate.type === type)?.value ?? '');

function dateParts(tag, date, options) {
  return new Intl.DateTimeFormat(tag, { ...calendar, ...options }).formatToParts(date);
}

function monthNames(tag, width) {
  const names = [];
  const genitives = [];
  for (let month = 0; month < 12; month++) {
    const date = new Date(Date.UTC(2001, month, 15));
    // Greek months stand in the nominative beside a year alone.
    const alone = tag.startsWith('el')
      ? part(dateParts(tag, date, { year: 'numeric', month: width }), 'month')
      : plain(new Intl.DateTimeFormat(tag, { ...calendar, month: width }).format(date));
    const inDate = part(dateParts(tag, date, { day: 'numeric', month: width }), 'month');
    names.push(alone);
    genitives.push(/\p{L}{2}/u.test(inDate) ? inDate : alone);
  }
  return { names, genitives };
}

function dayNames(tag, width) {
  return Array.from({ length: 7 }, (_, day) =>
    part(dateParts(tag, new Date(Date.UTC(2001, 6, 1 + day)), { weekday: width }), 'weekday'),
  );
}

/** The number of .NET's list of negative amounts that says where symbol, sign and blank stand. */
function negativePattern(tag, currency) {
  const parts = new Intl.NumberFormat(tag, {
    numberingSystem: 'latn',
    style: 'currency',
    currency,
    currencyDisplay: 'narrowSymbol',
  }).formatToParts(-1);
  const order = parts
    .map(({ type, value }) => {
      if (type === 'currency') return '$';
      if (type === 'minusSign') return '-';
      if (type === 'integer') return 'n';
      return type === 'literal' && clean(value).trim() === '' && clean(value) ? ' ' : '';
    })
    .join('');
  const patterns = ['($n)', '-$n', '$-n', '$n-', '(n$)', '-n$', 'n-$', 'n$-'];
  patterns.push('-n $', '-$ n', 'n $-', '$ n-', '$ -n', 'n- $', '($ n)', '(n $)');
  return Math.max(patterns.indexOf(order), 1);
}

/** The code of a full date, such as "dddd, mmmm d, yyyy". */
function longDate(tag) {
  return dateParts(tag, new Date(Date.UTC(2001, 1, 3)), { dateStyle: 'full' })
    .map(({ type, value }) => {
      if (type === 'weekday') return 'dddd';
      if (type === 'day') return value.length > 1 ? 'dd' : 'd';
      if (type === 'month') return /^\d+$/.test(value) ? 'm'.repeat(value.length) : 'mmmm';
      if (type === 'year') return 'yyyy';
      return type === 'literal' ? plainText(value) : '';
    })
    .join('');
}

/** Literal text of a date as a code writes it; mere separators stand as they are. */
function plainText(text) {
  return clean(text)
    .replaceAll('\u00a0', ' ')
    .replace(/[^\s,.-]+\.?/g, '"$&"');
}

function culture(tag) {
  const locale = new Intl.Locale(tag).maximize();
  const currency = currencyOf.get(locale.region) ?? 'USD';
  const numbers = new Intl.NumberFormat(tag, { numberingSystem: 'latn' });
  const digits = numbers.formatToParts(123456789012.5);
  const groups = digits.filter(({ type }) => type === 'integer').map(({ value }) => value.length);
  const money = new Intl.NumberFormat(tag, {
    numberingSystem: 'latn',
    style: 'currency',
    currency,
    currencyDisplay: 'narrowSymbol',
  });
  const morning = new Date(Date.UTC(2001, 1, 3, 4, 5));
  const evening = new Date(Date.UTC(2001, 1, 3, 16, 5));
  const shortDate = dateParts(tag, morning, { dateStyle: 'short' });
  const clock = dateParts(tag, morning, { hour: 'numeric', minute: 'numeric', hour12: false });
  const halfDay = (date) => part(dateParts(tag, date, { hour: 'numeric', hour12: true }), 'dayPeriod');
  const separator = (parts) => plain(parts.find(({ type, value }) => type === 'literal' && plain(value))?.value ?? '');
  const long = monthNames(tag, 'long');
  const short = monthNames(tag, 'short');
  // Short names that are figures say less than the beginning of the long ones.
  const spelled = (names) => names.map((name, month) => (/^\d+$/.test(name) ? long.names[month].slice(0, 3) : name));
  if (locale.language === 'en') short.names = long.names.map((name) => name.slice(0, 3));
  const english = locale.language === 'en';
  const between = separator(clock);
  const sizes = groups.slice(1).reverse();
  return {
    NumberDecimalSeparator: clean(digits.find(({ type }) => type === 'decimal').value),
    NumberGroupSeparator: clean(digits.find(({ type }) => type === 'group')?.value ?? ','),
    NumberGroupSizes: sizes.filter((size, index) => index === 0 || size !== sizes[index - 1]).join('') || '3',
    CurrencySymbol: part(money.formatToParts(1), 'currency'),
    CurrencyNegativePattern: negativePattern(tag, currency),
    ShortDatePattern: shortDate
      .map(({ type, value }) => {
        if (type === 'day') return value.length > 1 ? '1' : '0';
        if (type === 'month') return value.length > 1 ? '3' : '2';
        return type === 'year' ? '5' : '';
      })
      .join(''),
    DateSeparator: separator(shortDate).charAt(0) || '/',
    TimeSeparator: /^[:.]$/.test(between) ? between : ':',
    AMDesignator: english ? 'AM' : halfDay(morning),
    PMDesignator: english ? 'PM' : halfDay(evening),
    DayNames: dayNames(tag, 'long'),
    AbbreviatedDayNames: dayNames(tag, 'short'),
    MonthNames: long.names,
    AbbreviatedMonthNames: spelled(short.names),
    MonthGenitiveNames: long.genitives,
    AbbreviatedMonthGenitiveNames: english ? short.names : spelled(short.genitives),
    LongDatePattern: longDate(tag),
    ...corrections[tag],
  };
}

const lists = [];
/** The place of a list of names among those already met: most countries share the names of their language. */
function listIndex(names) {
  const text = names.join('|');
  if (!lists.includes(text)) lists.push(text);
  return lists.indexOf(text);
}

/** The tag itself, or the English of its country where Intl doesn't know the language. */
function known(tag) {
  const [found] = Intl.DateTimeFormat.supportedLocalesOf(tag);
  return found ?? `en-${new Intl.Locale(tag).maximize().region ?? 'US'}`;
}

function row(lcid, name, tag) {
  const record = culture(known(tag));
  const fields = Object.values(record).map((value) => (Array.isArray(value) ? listIndex(value) : String(value)));
  if (fields.some((field) => typeof field === 'string' && /[|\\]/.test(field))) {
    throw new Error(`A mark of the table stands in ${name}`);
  }
  return [lcid, name, ...fields].join('|');
}

/** What a language calls itself, written "Language (Region)"; its English name where Intl doesn't know it. */
function ownName(tag) {
  const names = new Intl.DisplayNames([tag, 'en'], { type: 'language', languageDisplay: 'standard' });
  const name = names
    .of(tag)
    .replace(/\s*[(（]/, ' (')
    .replace('）', ')');
  // Georgian has capitals, but no word begins with one.
  return /^\p{Script=Georgian}/u.test(name) ? name : name.charAt(0).toLocaleUpperCase(tag) + name.slice(1);
}

const languageNames = new Map();
const rows = [];
for (const line of languages.trim().split('\n')) {
  const [primary, ...names] = line.split(' ');
  names.forEach((entry, index) => {
    if (entry === '-') return;
    const [name, tag = name] = entry.split('=');
    rows.push(row((index + 1) * 0x400 + Number.parseInt(primary, 16), name, tag));
    languageNames.set(name, ownName(tag));
  });
}
const pairs = neutral.split(/\s+/);
for (let i = 0; i < pairs.length; i += 2) {
  const tag = pairs[i + 1];
  const [language] = tag.split('-');
  rows.push(row(Number.parseInt(pairs[i], 16), language, tag));
  languageNames.set(language, ownName(language));
}

/** A line of source text with the quotes that need fewer escapes. */
function literal(text) {
  const count = (quote) => text.split(quote).length;
  const quote = count("'") > count('"') ? '"' : "'";
  return `  ${quote}${text.replaceAll(quote, `\\${quote}`)}${quote},`;
}

writeFileSync(
  `${root}/pravik/common/numbers/cultures.ts`,
  `// Written by scripts/build-cultures.mjs; don't edit by hand.

/** Lists of day and month names, shared by the cultures that use the same. */
export const nameLists: readonly string[] = [
${lists.map(literal).join('\n')}
];

/** One culture a row, in the order of the fields of a culture record; lists of names stand as their place above. */
export const cultureRows: readonly string[] = [
${rows.map(literal).join('\n')}
];
`,
);
writeFileSync(
  `${root}/ombrel/apps/common/main/lib/util/languageNames.ts`,
  `// Written by scripts/build-cultures.mjs; don't edit by hand.

/** The tag of a language, and what it calls itself. */
export const languageNames: readonly string[] = [
${Array.from(languageNames, (entry) => literal(entry.join('|'))).join('\n')}
];
`,
);
console.log(`${rows.length} cultures, ${lists.length} lists of names`);
