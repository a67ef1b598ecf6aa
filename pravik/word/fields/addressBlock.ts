import { browserTag, g_oLcidIdToNameMap } from '../../common/numbers/cultureTable.ts';
import { englishUS } from './dateText.ts';
import type {
  CFieldInstructionADDRESSBLOCK,
  CFieldInstructionGREETINGLINE,
  PlainInstruction,
} from './instructions/plainInstructions.ts';

/** Names of columns are written with other signs between their words, or without any: "First_name". */
export const lettersIn = (name: string): string =>
  name
    .toLowerCase()
    .normalize('NFD')
    .replace(/[^\p{L}\p{N}]/gu, '');

/** What lists call the parts of names and addresses that such fields are made of; the likeliest names come first. */
const columns: Readonly<Record<string, string>> = {
  TITLE0: 'courtesytitle title honorific salutation anrede civilité titre tratamiento título trattamento titolo aanhef',
  FIRST0: 'firstname first givenname forename vorname prénom nombre nome voornaam imię имя 名',
  MIDDLE0: 'middlename middle zweitervorname deuxièmeprénom segundonombre secondonome отчество',
  LAST0:
    'lastname last surname familyname nachname familienname nomdefamille nom apellidos apellido cognome sobrenome achternaam nazwisko фамилия 姓 name fullname contact',
  SUFFIX0: 'suffix namenszusatz suffixe sufijo suffisso',
  NICK0: 'nickname nick spitzname surnom apodo soprannome',
  COMPANY:
    'company companyname organization organisation firma unternehmen société entreprise empresa azienda ditta bedrijf компания 会社名',
  STREET1:
    'address1 addressline1 address street1 street streetaddress straße adresse1 adresse anschrift rue dirección calle indirizzo via endereço adres straat ulica адрес 住所',
  STREET2: 'address2 addressline2 street2 adresse2 adresszusatz complémentdadresse dirección2 indirizzo2 adres2',
  CITY: 'city town ort stadt wohnort ville ciudad localidad città cidade plaats stad miasto город 市区町村',
  STATE: 'state province stateprovince region county bundesland kanton région provincia estado provincie',
  POSTAL: 'postalcode zip zipcode postcode plz postleitzahl codepostal códigopostal cp cap kodpocztowy индекс 郵便番号',
  COUNTRY: 'country countryregion countryorregion land staat pays país paese kraj страна 国',
};

type Recipient = Readonly<Record<string, string>>;

/** The part that a column holds, by the letters of its name, and how likely it is the one that is meant. */
const partsByName = new Map(
  Object.entries(columns).flatMap(([part, names]) =>
    names.split(' ').map((name, rank) => [lettersIn(name), { part, rank }] as const),
  ),
);

/** The parts of the name and the address of a recipient. */
function partsOf(recipient: Recipient): ReadonlyMap<string, string> {
  const found = Object.entries(recipient).flatMap(([name, value]) => {
    const known = partsByName.get(lettersIn(name));
    return known ? [{ ...known, value: value.trim() }] : [];
  });
  const parts = new Map(found.sort((one, other) => other.rank - one.rank).map(({ part, value }) => [part, value]));
  // Some lists have the whole name beside the first one.
  const [first, last] = [parts.get('FIRST0'), parts.get('LAST0')];
  if (first && last?.startsWith(`${first} `)) parts.set('LAST0', last.slice(first.length).trim());
  return parts;
}

const usualAddress =
  '<<_TITLE0_ >><<_FIRST0_>><< _LAST0_>><< _SUFFIX0_>>\n<<_COMPANY_\n>><<_STREET1_\n>><<_STREET2_\n>><<_CITY_>><<, _STATE_>><< _POSTAL_>><<\n_COUNTRY_>>';
/** A part, with the text before and behind it that only stands beside it. */
const place = /<<([^<>_]*)_([A-Z]+\d?)_([^<>_]*)>>/g;
const townLine = /(?:<<[^<>_]*_(?:CITY|STATE|POSTAL)_[^<>_]*>>)+/g;

/** Countries where the code stands before the town. */
const codeFirst = 'AT BE BG CH CZ DE DK EE ES FI FR GR HR HU IS IT LI LT LU MC NL NO PL PT RO RS SE SI SK TR'.split(
  ' ',
);
/** Those where it ends the line. */
const codeLast = 'AU CA GB IE IN NZ US ZA'.split(' ');
/** What many write in place of the name. */
const shortNames: Readonly<Record<string, string>> = {
  usa: 'US',
  unitedstatesofamerica: 'US',
  uk: 'GB',
  england: 'GB',
};

/** A line with the town as the country writes it that the address names; null for other countries. */
function townIn(country: string, language: string): string | null {
  const names = [browserTag(language), 'en'].map((one) => new Intl.DisplayNames([one], { type: 'region' }));
  const isMeant = (code: string): boolean =>
    code === shortNames[lettersIn(country)] ||
    [code, ...names.map((one) => one.of(code) ?? '')].some((name) => lettersIn(name) === lettersIn(country));
  if (codeFirst.some(isMeant)) return '<<_POSTAL_ >><<_CITY_>>';
  return codeLast.some(isMeant) ? '<<_CITY_>><<, _STATE_>><< _POSTAL_>>' : null;
}

/** Fills such a template; null where the recipient has nothing for it. */
function fill(template: string, parts: ReadonlyMap<string, string>): string | null {
  let isFilled = false;
  const text = template.replace(place, (_all, before: string, part: string, behind: string) => {
    // The name of the part ends with a blank there.
    if (part === 'BEFORE' || part === 'AFTER') return behind.slice(1);
    const value = parts.get(part) ?? '';
    isFilled ||= value !== '';
    return value && before + value + behind;
  });
  const lines = text.split(/\r\n?|\n/).map((line) => line.trim().replace(/ {2,}/g, ' '));
  return isFilled ? lines.filter((line) => line).join('\n') : null;
}

const askedOf = (instruction: PlainInstruction, name: string): string | undefined =>
  instruction.Switches.find(([one]) => one === name)?.[1];
const templateOf = (instruction: PlainInstruction): string | undefined =>
  askedOf(instruction, 'f')?.replace(/«/g, '<<').replace(/»/g, '>>');

/** The line that greets a recipient by name, or the one that the field has for those whose name nobody knows. */
export const greetingOf = (recipient: Recipient, instruction: CFieldInstructionGREETINGLINE): string =>
  fill(templateOf(instruction) ?? '<<_TITLE0_ >><<_LAST0_>>', partsOf(recipient)) ?? askedOf(instruction, 'e') ?? '';

/**
 * The address of a recipient; null where the list has none. The country may stand only in letters abroad, and have a say in
 * how its towns are written.
 */
export function addressOf(recipient: Recipient, instruction: CFieldInstructionADDRESSBLOCK): string | null {
  const parts = new Map(partsOf(recipient));
  if (parts.size === 0) return null;
  const template = templateOf(instruction) ?? usualAddress;
  const country = parts.get('COUNTRY') ?? '';
  const isHome = lettersIn(country) === lettersIn(askedOf(instruction, 'e') ?? '');
  const choice = askedOf(instruction, 'c');
  if (choice === '0' || (choice === '2' && isHome)) parts.delete('COUNTRY');
  const isInOwnForm = country && !isHome && instruction.Switches.some(([one]) => one === 'd');
  const language = g_oLcidIdToNameMap[Number(askedOf(instruction, 'l') ?? englishUS)] ?? 'en';
  const town = isInOwnForm ? townIn(country, language) : null;
  return fill(town ? template.replace(townLine, town) : template, parts) ?? '';
}
