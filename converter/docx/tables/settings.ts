/*
 * Translates the settings of a document between XML and binary, with one long table that fixes the
 * order of the elements. Simple settings are single values, while protection, compatibility,
 * languages, colours and notes have lists of their own. Settings that have no item of their own go
 * through source, which keeps the named elements under one shared code. The compatibility flags
 * are the exception to the declarative style, being packed into three words of bits. Note settings
 * reuse the fields of a section and add references to the separator notes.
 */
import {
  CharacterSpacing,
  c_oSerCompat,
  c_oSerKinsoku,
  c_oSerNotes,
  c_oSerThemeFontLang,
  compatibilityFlags,
  c_oSerProtection as Lock,
  c_oSerClrSchemeMapping as Mapping,
  ProtectionEdit,
  c_oSer_SettingsType as T,
} from '#pravik/common/base/codes/binary/documentBinary.ts';
import { items } from '#pravik/common/base/memory/itemFraming.ts';
import { attribute, type Field, group, List, placesOf, value } from '../../binary/List.ts';
import { ownField } from '../../binary/ownField.ts';
import { keptElements } from '../../package/source.ts';
import { choice, long, onOff, text, twips } from '../../xml/scalars.ts';
import { XmlElement } from '../../xml/XmlElement.ts';
import { themeColor } from './colors.ts';
import { equationSettings } from './equations.ts';
import { endnoteFields, footnoteFields } from './section.ts';

const compatibilitySetting = new List(items, [
  attribute('w:name', c_oSerCompat.CompatName, text),
  attribute('w:uri', c_oSerCompat.CompatUri, text),
  attribute('w:val', c_oSerCompat.CompatValue, text),
]);

/**
 * The order of the codes carries meaning: the first word holds flags 0 to 31 of
 * compatibilityFlags, the second 32 to 63 and the third 64 to 95. A list of more than 96 names
 * would need another code here.
 */
const flagWords = [c_oSerCompat.Flags1, c_oSerCompat.Flags2, c_oSerCompat.Flags3];

/** The layout rules of older programs: an element for each in a file, a bit for each here. */
const flags: Field = {
  items: flagWords,
  encode({ memory }, framing, from) {
    // Starts with a zero for each word, so a flag that is absent from the file ends up as a
    // cleared bit.
    const words = flagWords.map(() => 0);
    // The position of a name in compatibilityFlags is its bit number in stored data. Reordering
    // the names or inserting one in the middle would give existing data other meanings.
    for (const [index, name] of compatibilityFlags.entries()) {
      const flag = from.child(`w:${name}`);
      // The index divided by 32 chooses the word and the remainder the bit: index 37 gives word 1
      // and bit 5, which adds 32 to that word. An element without w:val counts as on. One that is
      // switched off leaves its bit at 0, the same as an absent one.
      if (flag && onOff.encode(flag.get('w:val') ?? '1')) words[index >> 5]! |= 1 << (index & 31);
    }
    // Each of the three words is written, even when it is 0.
    for (const [index, word] of words.entries()) framing.long(memory, flagWords[index]!, word);
  },
  // Called separately for each word that is present, so the words may come in whatever order, and
  // a missing one just adds no flags.
  decode({ stream }, item, _length, into) {
    const word = stream.GetLong();
    // Turns the code of the item back into the index of its first flag: the second word starts at
    // 32, so its bit 5 is flag 37 again.
    const first = flagWords.indexOf(item) * 32;
    for (let bit = 0; bit < 32; bit++) {
      // The last word can reach past the end of the names. Such bits have no name and are passed
      // over.
      const name = compatibilityFlags[first + bit];
      // Bit 31 makes the word negative as a signed number, yet shifting and masking still gives 0
      // or 1 for it. A cleared bit adds no element, so a flag that was explicitly off in the file
      // is gone after a round trip.
      if (name && (word >>> bit) & 1) into.add(new XmlElement(`w:${name}`));
    }
  },
};

/**
 * The flags field adds elements of many names, so their places are listed first, in the order of
 * compatibilityFlags. This keeps them ahead of w:compatSetting, although the field itself comes
 * last.
 */
const compatibility = new List(items, [
  ...placesOf(...compatibilityFlags.map((name) => `w:${name}`)),
  group('w:compatSetting', c_oSerCompat.CompatSetting, compatibilitySetting),
  flags,
]);

/**
 * The code for each name is found by raising its first letter, so bg1 looks up Bg1 and
 * followedHyperlink looks up FollowedHyperlink. The cast hides a mismatch from the type checker: a
 * name without such a key would silently get undefined as its code.
 */
const mapping = new List(
  items,
  (
    [
      'bg1',
      't1',
      'bg2',
      't2',
      'accent1',
      'accent2',
      'accent3',
      'accent4',
      'accent5',
      'accent6',
      'hyperlink',
      'followedHyperlink',
    ] as const
  ).map((name) =>
    attribute(`w:${name}`, Mapping[(name[0]!.toUpperCase() + name.slice(1)) as keyof typeof Mapping], themeColor),
  ),
);

const languages = new List(items, [
  attribute('w:val', c_oSerThemeFontLang.Val, text),
  attribute('w:eastAsia', c_oSerThemeFontLang.EastAsia, text),
  attribute('w:bidi', c_oSerThemeFontLang.Bidi, text),
]);

/**
 * Serves both w:writeProtection and w:documentProtection. Two sets of password attributes stand
 * side by side, the crypt ones with w:hash and w:salt, and the later ones from w:algorithmName to
 * w:spinCount. Hashes and salts are carried as plain text; nothing is computed or compared here.
 */
const protection = new List(items, [
  attribute('w:recommended', Lock.Recommended, onOff),
  attribute('w:edit', Lock.Edit, choice(ProtectionEdit)),
  attribute('w:formatting', Lock.Formatting, onOff),
  attribute('w:enforcement', Lock.Enforcement, onOff),
  attribute('w:cryptProviderType', Lock.CryptProviderType, text),
  attribute('w:cryptAlgorithmClass', Lock.CryptAlgorithmClass, text),
  attribute('w:cryptAlgorithmType', Lock.CryptAlgorithmType, text),
  attribute('w:cryptAlgorithmSid', Lock.CryptAlgorithmSid, long),
  attribute('w:cryptSpinCount', Lock.CryptSpinCount, long),
  attribute('w:hash', Lock.Hash, text),
  attribute('w:salt', Lock.Salt, text),
  attribute('w:algorithmName', Lock.AlgorithmName, text),
  attribute('w:hashValue', Lock.HashValue, text),
  attribute('w:saltValue', Lock.SaltValue, text),
  attribute('w:spinCount', Lock.SpinCount, long),
]);

/**
 * One shape for both lists of characters, those that may not end a line and those that may not
 * begin one.
 */
const kinsoku = new List(items, [
  attribute('w:lang', c_oSerKinsoku.Lang, text),
  attribute('w:val', c_oSerKinsoku.Val, text),
]);

/**
 * The codes come from the same set as the settings themselves. T.DocVar marks the whole collection
 * and also each variable in it, so only the level of nesting tells the two apart.
 */
const documentVariable = new List(items, [
  attribute('w:name', T.DocVarName, text),
  attribute('w:val', T.DocVarVal, text),
]);

/** The notes that separate others from the text, by their numbers. */
const noteSettings = (fields: readonly Field[], reference: string): List =>
  new List(items, [...fields, value(reference, c_oSerNotes.PrRef, long, 'w:id')]);

/** Settings of programs alone, in the order that files want between the others. */
const source = (...names: readonly string[]): Field => keptElements(T.Source, ...names);

/**
 * The order of the entries is the order of the elements in a file, which is why source appears
 * many times with a few names instead of once with the full set. A new setting belongs at its
 * proper place, not at the end. Where value has a fourth argument, it names the attribute that
 * holds the value, as w:percent does for w:zoom. To give a kept element an item of its own, take
 * its name out of source, or two fields would claim it.
 */
export const settingsTable = new List(items, [
  group('w:writeProtection', T.WriteProtection, protection),
  source('w:view'),
  value('w:zoom', T.ZoomPercent, long, 'w:percent'),
  value('w:removePersonalInformation', T.RemovePersonalInformation, onOff),
  value('w:removeDateAndTime', T.RemoveDateAndTime, onOff),
  source('w:doNotDisplayPageBoundaries'),
  value('w:displayBackgroundShape', T.DisplayBackgroundShape, onOff),
  source('w:printPostScriptOverText', 'w:printFractionalCharacterWidth', 'w:printFormsData'),
  value('w:embedTrueTypeFonts', T.EmbedTrueTypeFonts, onOff),
  value('w:embedSystemFonts', T.EmbedSystemFonts, onOff),
  value('w:saveSubsetFonts', T.SaveSubsetFonts, onOff),
  source('w:saveFormsData'),
  value('w:mirrorMargins', T.MirrorMargins, onOff),
  value('w:alignBordersAndEdges', T.AlignBordersAndEdges, onOff),
  value('w:bordersDoNotSurroundHeader', T.BordersDoNotSurroundHeader, onOff),
  value('w:bordersDoNotSurroundFooter', T.BordersDoNotSurroundFooter, onOff),
  value('w:gutterAtTop', T.GutterAtTop, onOff),
  source('w:hideSpellingErrors', 'w:hideGrammaticalErrors', 'w:activeWritingStyle', 'w:proofState'),
  value('w:formsDesign', T.FormsDesign, onOff),
  source('w:attachedTemplate'),
  value('w:linkStyles', T.LinkStyles, onOff),
  source('w:stylePaneFormatFilter', 'w:stylePaneSortMethod', 'w:documentType', 'w:mailMerge', 'w:revisionView'),
  value('w:trackRevisions', T.TrackRevisions, onOff),
  value('w:doNotTrackMoves', T.DoNotTrackMoves, onOff),
  value('w:doNotTrackFormatting', T.DoNotTrackFormatting, onOff),
  group('w:documentProtection', T.DocumentProtection, protection),
  source('w:autoFormatOverride', 'w:styleLockTheme', 'w:styleLockQFSet'),
  value('w:defaultTabStop', T.DefaultTabStopTwips, twips),
  value('w:autoHyphenation', T.AutoHyphenation, onOff),
  value('w:consecutiveHyphenLimit', T.ConsecutiveHyphenLimit, long),
  value('w:hyphenationZone', T.HyphenationZoneTwips, twips),
  value('w:doNotHyphenateCaps', T.DoNotHyphenateCaps, onOff),
  source('w:showEnvelope', 'w:summaryLength'),
  value('w:clickAndTypeStyle', T.ClickAndTypeStyle, text),
  value('w:defaultTableStyle', T.DefaultTableStyle, text),
  value('w:evenAndOddHeaders', T.EvenAndOddHeaders, onOff),
  value('w:bookFoldRevPrinting', T.BookFoldRevPrinting, onOff),
  value('w:bookFoldPrinting', T.BookFoldPrinting, onOff),
  value('w:bookFoldPrintingSheets', T.BookFoldPrintingSheets, long),
  value('w:drawingGridHorizontalSpacing', T.DrawingGridHorizontalSpacingTwips, twips),
  value('w:drawingGridVerticalSpacing', T.DrawingGridVerticalSpacingTwips, twips),
  value('w:displayHorizontalDrawingGridEvery', T.DisplayHorizontalDrawingGridEvery, long),
  value('w:displayVerticalDrawingGridEvery', T.DisplayVerticalDrawingGridEvery, long),
  value('w:doNotUseMarginsForDrawingGridOrigin', T.DoNotUseMarginsForDrawingGridOrigin, onOff),
  source('w:drawingGridHorizontalOrigin', 'w:drawingGridVerticalOrigin'),
  value('w:doNotShadeFormData', T.DoNotShadeFormData, onOff),
  value('w:noPunctuationKerning', T.NoPunctuationKerning, onOff),
  value('w:characterSpacingControl', T.CharacterSpacingControl, choice(CharacterSpacing)),
  value('w:printTwoOnOne', T.PrintTwoOnOne, onOff),
  value('w:strictFirstAndLastChars', T.StrictFirstAndLastChars, onOff),
  group('w:noLineBreaksAfter', T.NoLineBreaksAfter, kinsoku),
  group('w:noLineBreaksBefore', T.NoLineBreaksBefore, kinsoku),
  source('w:savePreviewPicture', 'w:doNotValidateAgainstSchema', 'w:saveInvalidXml', 'w:ignoreMixedContent'),
  value('w:alwaysShowPlaceholderText', T.AlwaysShowPlaceholderText, onOff),
  source(
    'w:doNotDemarcateInvalidXml',
    'w:saveXmlDataOnly',
    'w:useXSLTWhenSaving',
    'w:saveThroughXslt',
    'w:showXMLTags',
    'w:alwaysMergeEmptyNamespace',
  ),
  value('w:updateFields', T.UpdateFields, onOff),
  source('w:hdrShapeDefaults'),
  group('w:footnotePr', T.FootnotePr, noteSettings(footnoteFields, 'w:footnote')),
  group('w:endnotePr', T.EndnotePr, noteSettings(endnoteFields, 'w:endnote')),
  group('w:compat', T.Compat, compatibility),
  group('w:docVars', T.DocVar, new List(items, [group('w:docVar', T.DocVar, documentVariable)], true)),
  group('m:mathPr', T.MathPr, equationSettings),
  source('w:attachedSchema'),
  group('w:themeFontLang', T.ThemeFontLang, languages),
  group('w:clrSchemeMapping', T.ClrSchemeMapping, mapping),
  source('w:doNotIncludeSubdocsInStats'),
  value('w:doNotAutoCompressPictures', T.DoNotAutoCompressPictures, onOff),
  source(
    'w:forceUpgrade',
    'w:captions',
    'w:readModeInkLockDown',
    'w:smartTagType',
    'w:shapeDefaults',
    'w:doNotEmbedSmartTags',
  ),
  value('w:decimalSymbol', T.DecimalSymbol, text),
  value('w:listSeparator', T.ListSeparator, text),
  source('w14:docId'),
  value('w14:defaultImageDpi', T.DefaultImageDpi, long, 'w14:val'),
  source('w15:chartTrackingRefBased', 'w15:docId'),
  ownField(value('pf:formsHighlight', T.FormsHighlight, text, 'pf:color')),
  ownField(value('pf:controlsHighlight', T.ControlsHighlight, text, 'pf:color')),
]);
