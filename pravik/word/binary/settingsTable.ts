/*
 * Reads the settings of a document and writes them back so that whatever has not changed returns
 * with the bytes it came with. Reading keeps the raw bytes of the items, fills the document from
 * those it knows, and at the end records what each field would write at that moment. Writing
 * produces each field again, compares it with that record, and replaces the kept bytes only where
 * the two differ. The kept bytes and the record live on the document, so a reading has to finish
 * before a later writing can tell what has changed. Fields with an empty write take part in
 * reading alone.
 */
import {
  CharacterSpacing,
  c_oSerCompat,
  compatibilityFlags,
  compatibilityUri,
  c_oSerThemeFontLang as L,
  c_oSerClrSchemeMapping as Mapping,
  c_oSerNotes as N,
  c_oSerProtection as P,
  c_oSer_SettingsType as T,
} from '../../common/base/codes/binary/documentBinary.ts';
import * as scheme from '../../common/base/codes/schemeColors.ts';
import { document_compatibility_mode_Word12 } from '../../common/base/codes/textFormatting.ts';
import { EvenAndOddHeaders } from '../../common/base/globals.ts';
import { CMemory } from '../../common/base/memory/CMemory.ts';
import { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { isSameBytes } from '../../common/base/memory/isSameBytes.ts';
import { closeItem, items } from '../../common/base/memory/itemFraming.ts';
import { type ClrMap, GenerateDefaultColorMap } from '../../common/format/colors/ClrMap.ts';
import { CDocumentColor } from '../../common/formatting/CDocumentColor.ts';
import { MathPr } from '../../common/formatting/MathPr.ts';
import type { CDocument } from '../document/CDocument.ts';
import { DocumentProtection } from '../document/DocumentProtection.ts';
import type { DocumentSettings } from '../document/documentSettings.ts';
import { defaultEndnotePr, defaultFootnotePr, FootnotePr } from '../sections/FootnotePr.ts';
import { schemeColorOf } from '../styles/CreateThemeUnifill.ts';
import { DocSaveParams } from './DocSaveParams.ts';
import { equationSettings } from './equationProperties.ts';
import { specialNotes } from './furnitureTables.ts';
import {
  byte,
  flag,
  given,
  type ItemField,
  type ItemInput,
  ItemList,
  type ItemOutput,
  inner,
  inside,
  long,
  text,
  twips,
} from './ItemList.ts';
import { noteItems } from './sectionItems.ts';

/** The rules of older programs that layout follows: the flag of each in a file, and its name in the settings. */
const olderRules = [
  ['balanceSingleByteDoubleByteWidth', 'BalanceSingleByteDoubleByteWidth'],
  ['ulTrailSpace', 'UlTrailSpace'],
  ['doNotExpandShiftReturn', 'DoNotExpandShiftReturn'],
  ['useFELayout', 'UseFELayout'],
  ['splitPgBreakAndParaMark', 'SplitPageBreakAndParaMark'],
  ['adjustLineHeightInTable', 'AdjustLineHeightInTable'],
  ['doNotUseHTMLParagraphAutoSpacing', 'DoNotUseHTMLParagraphAutoSpacing'],
  ['noColumnBalance', 'NoColumnBalance'],
] as const;
/**
 * The order matters: the place of a code in this list is the index of its word, and each word
 * holds 32 flags in the order of compatibilityFlags.
 */
const flagWords = [c_oSerCompat.Flags1, c_oSerCompat.Flags2, c_oSerCompat.Flags3];

interface Compatibility {
  readonly words: number[];
  readonly settings: { name: string; uri: string; value: string }[];
}

/** All that a file says of the rules of older programs, known here or not. */
function compatibilityIn(stream: FT_Stream2, length: number): Compatibility {
  // A word that the file leaves out counts as 0, which means that its flags are off.
  const found: Compatibility = { words: flagWords.map(() => 0), settings: [] };
  items.read(stream, length, (item, size) => {
    const word = flagWords.indexOf(item);
    if (word !== -1) found.words[word] = stream.GetLong();
    // Items that are neither a word of flags nor a named setting are passed over here.
    if (item !== c_oSerCompat.CompatSetting) return;
    const setting = { name: '', uri: '', value: '' };
    items.read(stream, size, (part, inner) => {
      if (part === c_oSerCompat.CompatName) setting.name = stream.GetString2LE(inner);
      else if (part === c_oSerCompat.CompatUri) setting.uri = stream.GetString2LE(inner);
      else if (part === c_oSerCompat.CompatValue) setting.value = stream.GetString2LE(inner);
    });
    found.settings.push(setting);
  });
  return found;
}

function readCompatibility({ stream }: ItemInput, length: number, { Settings }: CDocument): void {
  const { words, settings } = compatibilityIn(stream, length);
  for (const [flag, name] of olderRules) {
    // The place of a flag splits into a word and a bit. Place 37 gives word 1, as 37 >> 5 is 1,
    // and bit 5, as 37 & 31 is 5. Each flag of the older rules has to stand in compatibilityFlags,
    // as a place of -1 points to no word.
    const place = compatibilityFlags.indexOf(flag);
    Settings[name] = ((words[place >> 5]! >>> (place & 31)) & 1) === 1;
  }
  for (const { name, uri, value } of settings) {
    const mode = Number.parseInt(value, 10);
    // Name and uri both have to match, since another program may use the same name for something
    // else. A value that does not begin with a number leaves the mode as it was, and if the
    // setting comes twice the later one counts.
    if (name === 'compatibilityMode' && uri === compatibilityUri && Number.isFinite(mode))
      Settings.CompatibilityMode = mode;
  }
}

const protectionItems = new ItemList<DocumentProtection>(items, [
  byte<DocumentProtection>(P.Edit, 'edit'),
  flag<DocumentProtection>(P.Enforcement, 'enforcement'),
  flag<DocumentProtection>(P.Formatting, 'formatting'),
  text<DocumentProtection>(P.AlgorithmName, 'algorithmName'),
  text<DocumentProtection>(P.HashValue, 'hashValue'),
  text<DocumentProtection>(P.SaltValue, 'saltValue'),
  long<DocumentProtection>(P.SpinCount, 'spinCount'),
  text<DocumentProtection>(P.CryptProviderType, 'cryptProviderType'),
  text<DocumentProtection>(P.CryptAlgorithmClass, 'cryptAlgorithmClass'),
  text<DocumentProtection>(P.CryptAlgorithmType, 'cryptAlgorithmType'),
  long<DocumentProtection>(P.CryptAlgorithmSid, 'cryptAlgorithmSid'),
  long<DocumentProtection>(P.CryptSpinCount, 'cryptSpinCount'),
  text<DocumentProtection>(P.Hash, 'hash'),
  text<DocumentProtection>(P.Salt, 'salt'),
]);

/** What each word for a colour stands for, as a slot of the map. */
const mappedSlots: Readonly<Record<number, number>> = {
  [Mapping.Bg1]: scheme.g_clr_bg1,
  [Mapping.T1]: scheme.g_clr_tx1,
  [Mapping.Bg2]: scheme.g_clr_bg2,
  [Mapping.T2]: scheme.g_clr_tx2,
  [Mapping.Accent1]: scheme.g_clr_accent1,
  [Mapping.Accent2]: scheme.g_clr_accent2,
  [Mapping.Accent3]: scheme.g_clr_accent3,
  [Mapping.Accent4]: scheme.g_clr_accent4,
  [Mapping.Accent5]: scheme.g_clr_accent5,
  [Mapping.Accent6]: scheme.g_clr_accent6,
  [Mapping.Hyperlink]: scheme.g_clr_hlink,
  [Mapping.FollowedHyperlink]: scheme.g_clr_folHlink,
};

function readColorMap({ stream }: ItemInput, length: number): ClrMap {
  // The map begins with the usual colours, so a slot that the file does not mention, or maps to an
  // unknown colour, keeps its default.
  const map = GenerateDefaultColorMap();
  items.read(stream, length, (item) => {
    const slot = mappedSlots[item];
    // The byte is taken before the slot is checked, and an unknown word for a colour is then
    // simply dropped.
    const color = schemeColorOf(stream.GetUChar());
    if (slot !== undefined && color !== undefined) map.setClr(slot, color);
  });
  return map;
}

/** What a program of today says of its layout, whatever the document was made with. */
const todaysRules = ['overrideTableStyleFontSizeAndJustification', 'enableOpenTypeFeatures', 'doNotFlipMirrorIndents'];

const compatibility: ItemField<CDocument> = {
  items: [T.Compat],
  read: (input, document, _item, length) => readCompatibility(input, length, document),
  write({ memory }, framing, { Settings, keptSettings }) {
    // The original bytes are parsed again here, because the settings of the document hold just the
    // rules that layout follows. With nothing kept, the empty array gives words of 0 and no
    // further settings.
    const kept = keptSettings.find(({ item }) => item === T.Compat)?.bytes ?? new Uint8Array();
    // Rules that nobody here follows stay beside those that have changed.
    const { words, settings: others } = compatibilityIn(new FT_Stream2(kept), kept.length);
    const list = framing.open(memory, T.Compat);
    const own = [
      ['compatibilityMode', String(Settings.CompatibilityMode)],
      ...todaysRules.map((name) => [name, '1']),
    ].map(([name, value]) => ({ name: name!, uri: compatibilityUri, value: value! }));
    // Own settings win over those of the same name from the file, whatever their uri. If a file
    // has compatibilityMode and one unknown setting, the mode is written from the document,
    // followed by today's rules and then the unknown setting.
    const further = others.filter(({ name }) => !own.some((one) => one.name === name));
    for (const { name, uri, value } of [...own, ...further]) {
      const setting = items.open(memory, c_oSerCompat.CompatSetting);
      items.text(memory, c_oSerCompat.CompatName, name);
      items.text(memory, c_oSerCompat.CompatUri, uri);
      items.text(memory, c_oSerCompat.CompatValue, value);
      closeItem(memory, setting);
    }
    for (const [flag, name] of olderRules) {
      // Only the bits of the rules known here are set or cleared, and the other bits in a word
      // stay as the file had them. For place 37 the bit is 1 << 5, or 32, in word 1.
      const place = compatibilityFlags.indexOf(flag);
      const bit = 1 << (place & 31);
      if (Settings[name]) words[place >> 5]! |= bit;
      else words[place >> 5]! &= ~bit;
    }
    // The words are written even when they are 0, each under the code at its index in flagWords.
    for (const [index, word] of words.entries()) items.long(memory, flagWords[index]!, word);
    closeItem(memory, list);
  },
};

/** Where notes stand and how they are counted. The lines that part them from the text are named by their numbers. */
const noteSettings = (
  item: number,
  place: number,
  get: (document: CDocument) => NoteSettings,
): ItemField<CDocument> => {
  // The references to special notes are named as dealt with elsewhere, because the write below
  // adds them itself after the list.
  const list = noteItems(place, [N.PrRef]);
  return {
    items: [item],
    read(input, document, _item, length) {
      // The item is read into an empty record first and then merged into the one that the document
      // already has, which stays the same object.
      get(document).pr.Merge(list.read(input, length, new FootnotePr()));
    },
    write(out, framing, document) {
      const { pr, usual, notes } = get(document);
      // The clearing below works on a copy, or saving would change the document. If notes usually
      // start at 1 and these start at 5, the 5 remains, while values equal to the usual ones
      // become undefined.
      const own = pr.Copy();
      for (const name of ['Pos', 'NumFormat', 'NumStart', 'NumRestart'] as const)
        if (own[name] === usual[name]) own[name] = undefined;
      const mark = framing.open(out.memory, item);
      list.write(out, own);
      // The separator notes are taken from the notes of the document as it is now, one reference
      // for each id.
      for (const { id } of specialNotes(notes)) items.long(out.memory, N.PrRef, id);
      closeItem(out.memory, mark);
    },
  };
};

interface NoteSettings {
  pr: FootnotePr;
  usual: FootnotePr;
  notes: CDocument['Footnotes'] | CDocument['Endnotes'];
}

const none = 'none';

/** A colour by its digits, or a word for none at all. */
const mark = (
  item: number,
  get: (settings: DocumentSettings) => CDocumentColor | null | undefined,
  set: (settings: DocumentSettings, color: CDocumentColor | null) => void,
): ItemField<CDocument> => ({
  items: [item],
  read({ stream }, { Settings }, _item, length) {
    const digits = stream.GetString2LE(length);
    const color = new CDocumentColor();
    color.SetFromHexColor(digits);
    // The word for none and an automatic colour both reach the setter as null. The word has passed
    // through the parser of digits above, but that result is dropped here.
    set(Settings, digits === none || color.IsAuto() ? null : color);
  },
  write({ memory }, framing, { Settings }) {
    const color = get(Settings);
    // Undefined and null differ: undefined writes no item, while null writes the word for none.
    if (color !== undefined) framing.text(memory, item, color?.ToHexColor() ?? none);
  },
});

const marks = [
  mark(
    T.FormsHighlight,
    ({ SpecialFormsSettings: { Highlight } }) => (Highlight?.IsAuto() ? null : Highlight),
    ({ SpecialFormsSettings }, color) => {
      // Null comes back as an automatic colour, which the getter above turns into null again, so
      // no highlight survives both directions.
      SpecialFormsSettings.Highlight = color ?? new CDocumentColor(0, 0, 0, true);
    },
  ),
  mark(
    T.ControlsHighlight,
    ({ SdtSettings }) => (SdtSettings.ShowHighlight ? SdtSettings.Color : undefined),
    ({ SdtSettings }, color) => {
      // None turns the highlight off but leaves the colour in place, so that turning it on again
      // has one to show. While it is off the getter gives undefined, and no item is written.
      SdtSettings.ShowHighlight = color !== null;
      SdtSettings.Color = color ?? SdtSettings.Color;
    },
  ),
];

/** The number of dots for an inch that stands for all that a picture has. */
const wholePictures = 32_767;

/**
 * The first code of each field is its key in the record made at opening and when saving, so no two
 * fields may share one. Fields with an empty write give the same empty bytes at opening and at
 * saving, so what the file said of them goes back as it was.
 */
const fields: readonly ItemField<CDocument>[] = [
  ...marks,
  ...inside<CDocument, DocumentSettings>(
    ({ Settings }) => Settings,
    [
      twips<DocumentSettings>(T.DefaultTabStopTwips, 'DefaultTab'),
      flag<DocumentSettings>(T.MirrorMargins, 'MirrorMargins'),
      flag<DocumentSettings>(T.GutterAtTop, 'GutterAtTop'),
      flag<DocumentSettings>(T.DisplayBackgroundShape, 'DisplayBackground'),
      flag<DocumentSettings>(T.AutoHyphenation, 'AutoHyphenation'),
      flag<DocumentSettings>(T.DoNotHyphenateCaps, 'DoNotHyphenateCaps'),
      long<DocumentSettings>(T.ConsecutiveHyphenLimit, 'ConsecutiveHyphenLimit'),
      long<DocumentSettings>(T.HyphenationZoneTwips, 'HyphenationZone'),
      given<DocumentSettings>(T.DecimalSymbol, 'DecimalSymbol'),
      given<DocumentSettings>(T.ListSeparator, 'ListSeparator'),
      inner<DocumentSettings, DocumentProtection>(
        T.DocumentProtection,
        'DocumentProtection',
        protectionItems,
        () => new DocumentProtection(),
      ),
      inner<DocumentSettings, MathPr>(T.MathPr, 'MathSettings', equationSettings, () => new MathPr()),
    ],
  ),
  noteSettings(T.FootnotePr, N.PrFntPos, ({ Footnotes: notes }) => ({
    pr: notes.FootnotePr,
    usual: defaultFootnotePr,
    notes,
  })),
  noteSettings(T.EndnotePr, N.PrEndPos, ({ Endnotes: notes }) => ({
    pr: notes.EndnotePr,
    usual: defaultEndnotePr,
    notes,
  })),
  compatibility,
  {
    items: [T.DoNotAutoCompressPictures],
    read({ stream }, { Settings }) {
      // Either this item or the resolution below can turn this on, and neither turns it off. Once
      // it is on, the value is not even read.
      Settings.ArePicturesWhole ||= stream.GetBool();
    },
    write() {},
  },
  {
    items: [T.DefaultImageDpi],
    read({ stream }, { Settings }) {
      // Only this exact number counts. Another resolution does not make the pictures whole.
      Settings.ArePicturesWhole ||= stream.GetLong() === wholePictures;
    },
    write() {},
  },
  {
    items: [T.CharacterSpacingControl],
    read({ stream }, { Settings }) {
      // Every way of compressing counts as the same here. The exact one survives in the kept
      // bytes, as this field writes nothing.
      Settings.CompressPunctuation = stream.GetUChar() !== CharacterSpacing.doNotCompress;
    },
    write() {},
  },
  {
    items: [T.ThemeFontLang],
    read({ stream }, { theme }, _item, length) {
      // The languages are gathered by code first, because both are handed to the theme in one
      // call. One that the file does not name is passed as undefined.
      const languages: Partial<Record<number, string>> = {};
      items.read(stream, length, (part, size) => {
        languages[part] = stream.GetString2LE(size);
      });
      theme.themeElements.fontScheme.setLanguages(languages[L.EastAsia], languages[L.Bidi]);
    },
    write() {},
  },
  {
    items: [T.ClrSchemeMapping],
    read(input, document, _item, length) {
      document.clrSchemeMap = readColorMap(input, length);
    },
    write() {},
  },
];

/** What is written from the document alone. */
const always: readonly number[] = [T.TrackRevisions, T.EvenAndOddHeaders, T.FootnotePr, T.EndnotePr];

/** A setting as this program would write it. */
function written(field: ItemField<CDocument>, document: CDocument): Uint8Array {
  // Each setting gets a memory of its own, so its bytes can be compared before they go into the
  // real output.
  const memory = new CMemory();
  field.write({ memory, params: new DocSaveParams() }, items, document);
  // The buffer may be longer than what was written, so it is cut at the position. The slice is a
  // copy that later writing cannot alter.
  return memory.GetData().slice(0, memory.pos);
}

/** What the file says goes back, but for settings that have been changed since. */
export function writeSettingsTable({ memory }: ItemOutput, document: CDocument): void {
  // This and the next setting are not among the fields and are not kept in reading, so they appear
  // once at most. When they are off, nothing is written.
  if (document.TrackRevisions) items.byte(memory, T.TrackRevisions, 1);
  if (EvenAndOddHeaders) items.byte(memory, T.EvenAndOddHeaders, 1);
  const { keptSettings: kept, settingsAtOpening: before } = document;
  const changed = new Set<number>();
  for (const field of fields) {
    const [item] = field.items;
    const now = written(field, document);
    // The comparison is with what this program would have written at opening and not with the
    // bytes of the file. A value that merely rounds differently from the file is therefore not
    // taken for a change.
    if (!always.includes(item!) && isSameBytes(now, before.get(item!))) continue;
    // This also covers a setting that now writes nothing: its old bytes must not return below, or
    // the removed setting would come back.
    changed.add(item!);
    memory.WriteBuffer(now);
  }
  // Kept items follow the changed ones in the order of the file. Those that no field knows are
  // among them, so they outlive a saving here.
  for (const { item, bytes } of kept) if (!changed.has(item)) items.bytes(memory, item, bytes);
}

/** Half an inch, where a file has no distance of its own for tabs. */
const unsaidDefaultTab = 12.7;

/** Reads the settings that layout and colours follow. */
export function readSettingsTable(input: ItemInput, length: number, document: CDocument): void {
  const { stream, result } = input;
  const { Settings } = document;
  // A document that does not say so was made before the rules could be told apart.
  Settings.CompatibilityMode = document_compatibility_mode_Word12;
  // These values are set before reading, so that a file that says nothing of a rule does not
  // inherit what the document had.
  for (const [, name] of olderRules) Settings[name] = false;
  Settings.DefaultTab = unsaidDefaultTab;
  document.keptSettings = [];
  const keep = (item: number, size: number): void => {
    // The bytes are copied from the current position without moving it, so a field can still read
    // the same item afterwards.
    const bytes = stream.data.slice(stream.cur, stream.cur + size);
    document.keptSettings.push({ item, bytes });
  };
  const take = (item: number, size: number): void => {
    // Keeping has to come before the reading below, which moves the position in the stream. Items
    // that are always written from the document are not kept, or they would be written twice.
    if (!always.includes(item)) keep(item, size);
    if (item === T.TrackRevisions) document.TrackRevisions = stream.GetBool();
    else if (item === T.EvenAndOddHeaders) result.EvenAndOddHeaders = stream.GetBool();
    else fields.find((field) => field.items.includes(item))?.read(input, document, item, size);
  };
  items.read(stream, length, take, keep);
  // This has to come after the last item: the fields now hold their final values, and the
  // compatibility field looks into the kept settings to write itself. Made earlier, the record
  // would differ at saving and settings that nobody touched would count as changed.
  document.settingsAtOpening = new Map(fields.map((field) => [field.items[0]!, written(field, document)]));
}
