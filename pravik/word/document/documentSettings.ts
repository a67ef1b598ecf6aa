/*
 * Holds the layout settings of a text document and changes seven of them through history. A
 * command of the document reaches a function of `set`, directly or by a method of
 * DocumentSettings. That function compares the new value with the field and, where they differ,
 * executes a change that carries both values; the change then writes the field of the document's
 * Settings. The switch for even and odd headers goes a similar way, but lives in a global. The
 * hyphenation commands also wrap their work in this.edit.
 */
import {
  historydescription_Document_SetAutoHyphenation,
  historydescription_Document_SetConsecutiveHyphenLimit,
  historydescription_Document_SetHyphenateCaps,
} from '../../common/base/codes/historyDescriptions.ts';
import {
  historyitem_Document_DefaultTab,
  historyitem_Document_EvenAndOddHeaders,
  historyitem_Document_MathSettings,
  historyitem_Document_Settings_AutoHyphenation,
  historyitem_Document_Settings_ConsecutiveHyphenLimit,
  historyitem_Document_Settings_DisplayBackground,
  historyitem_Document_Settings_DoNotHyphenateCaps,
  historyitem_Document_Settings_GutterAtTop,
  historyitem_Document_Settings_HyphenationZone,
  historyitem_Document_Settings_MirrorMargins,
} from '../../common/base/codes/historyItems.ts';
import { changestype_Document_SectPr } from '../../common/base/codes/lockChecks.ts';
import { document_compatibility_mode_Current } from '../../common/base/codes/textFormatting.ts';
import { EvenAndOddHeaders, setEvenAndOddHeaders } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { bool, long } from '../../common/base/records/kinds.ts';
import type { FieldKind } from '../../common/base/records/record.ts';
import { TwipsToMM } from '../../common/base/units.ts';
import type { MathPr } from '../../common/formatting/MathPr.ts';
import { AddAndExecuteChange } from '../../common/history/AddAndExecuteChange.ts';
import { propertyChange } from '../../common/history/changes/CChangesBaseProperty.ts';
import { AutoHyphenationSettings } from '../interface/AutoHyphenationSettings.ts';
import type { CDocument } from './CDocument.ts';
import type { DocumentProtection } from './DocumentProtection.ts';
import type { DocumentLayoutSettings } from './documentServices.ts';
import { SdtGlobalSettings, SpecialFormsGlobalSettings } from './forms/formHighlights.ts';

/**
 * Each name is both a field of DocumentSettings and the key by which a change writes it, so a
 * field and its name here must be renamed together.
 */
type Setting =
  | 'AutoHyphenation'
  | 'ConsecutiveHyphenLimit'
  | 'HyphenationZone'
  | 'DoNotHyphenateCaps'
  | 'MirrorMargins'
  | 'GutterAtTop'
  | 'DisplayBackground';

/** Declares the change of a setting; gives the function that makes it. */
function setter<Name extends Setting>(type: number, kind: FieldKind<DocumentSettings[Name]>, name: Name) {
  // The change is made on the document and looks up Settings when it runs. An undefined or null
  // value leaves the field as it was, while false and 0 are written, which a plain truth test
  // would prevent.
  const Change = propertyChange(type, kind, ({ Settings }: CDocument, value) => {
    if (value !== undefined && value !== null) Settings[name] = value;
  });
  return (settings: DocumentSettings, value: DocumentSettings[Name]): void => {
    // An equal value records nothing: with a zone of 360, setting 360 leaves history alone, while
    // 400 makes a change from 360 to 400.
    if (settings[name] !== value) AddAndExecuteChange(new Change(settings.document, settings[name], value));
  };
}

/**
 * Built once when the module loads, so that one change class serves all edits of a setting. The
 * change of displayBackground is the only one of these that changesOfSettings leaves out.
 */
const set = {
  autoHyphenation: setter(historyitem_Document_Settings_AutoHyphenation, bool, 'AutoHyphenation'),
  hyphenLimit: setter(historyitem_Document_Settings_ConsecutiveHyphenLimit, long, 'ConsecutiveHyphenLimit'),
  hyphenationZone: setter(historyitem_Document_Settings_HyphenationZone, long, 'HyphenationZone'),
  wholeCaps: setter(historyitem_Document_Settings_DoNotHyphenateCaps, bool, 'DoNotHyphenateCaps'),
  mirrorMargins: setter(historyitem_Document_Settings_MirrorMargins, bool, 'MirrorMargins'),
  gutterAtTop: setter(historyitem_Document_Settings_GutterAtTop, bool, 'GutterAtTop'),
  displayBackground: setter(historyitem_Document_Settings_DisplayBackground, bool, 'DisplayBackground'),
};

/**
 * An imported binding can't be assigned to, hence the call of setEvenAndOddHeaders. Unlike in
 * setter, a missing value isn't skipped: undefined or null turns the switch off.
 */
const CChangesEvenAndOddHeaders = propertyChange(
  historyitem_Document_EvenAndOddHeaders,
  bool,
  (_document: CDocument, isDifferent) => setEvenAndOddHeaders(isDifferent === true),
);

/** The changes after which every line and every page may be another one. */
export const changesOfSettings: readonly number[] = [
  historyitem_Document_DefaultTab,
  historyitem_Document_EvenAndOddHeaders,
  historyitem_Document_MathSettings,
  historyitem_Document_Settings_AutoHyphenation,
  historyitem_Document_Settings_ConsecutiveHyphenLimit,
  historyitem_Document_Settings_DoNotHyphenateCaps,
  historyitem_Document_Settings_GutterAtTop,
  historyitem_Document_Settings_HyphenationZone,
  historyitem_Document_Settings_MirrorMargins,
];

/** Settings of a text document that layout follows. Commands change them by the methods, readers by the fields. */
export class DocumentSettings implements DocumentLayoutSettings {
  AutoHyphenation = false;
  DoNotHyphenateCaps = false;
  ConsecutiveHyphenLimit = 0;
  /** In twips. */
  HyphenationZone = 360;
  CompatibilityMode: number = document_compatibility_mode_Current;
  MirrorMargins = false;
  GutterAtTop = false;
  /** A file may have a background that nobody sees. */
  DisplayBackground = false;
  /** Somewhat less than a step of indents: a tab at the start of an indented line goes on to the next stop. */
  DefaultTab = TwipsToMM(708);
  /** New pictures keep all their pixels. */
  ArePicturesWhole = false;
  /** Lines may make wide punctuation narrower for more letters to fit. */
  CompressPunctuation = false;
  MathSettings: MathPr | null = null;
  DocumentProtection: DocumentProtection | null = null;
  /** How the document writes fractions, and what parts its lists: empty where its file doesn't say. */
  DecimalSymbol = '';
  ListSeparator = '';
  SdtSettings = new SdtGlobalSettings();
  SpecialFormsSettings = new SpecialFormsGlobalSettings();

  // Rules of older programs that the document keeps to
  BalanceSingleByteDoubleByteWidth = false;
  UlTrailSpace = false;
  DoNotExpandShiftReturn = false;
  UseFELayout = false;
  SplitPageBreakAndParaMark = false;
  AdjustLineHeightInTable = false;
  DoNotUseHTMLParagraphAutoSpacing = false;
  NoColumnBalance = false;

  /**
   * The document must have this very object as its Settings. The functions of `set` compare with
   * the object they are given, but their change writes to document.Settings: with two objects, one
   * would be compared and the other written.
   */
  constructor(readonly document: CDocument) {}

  isAutoHyphenation(): boolean {
    return this.AutoHyphenation;
  }
  setAutoHyphenation(isOn: boolean): void {
    set.autoHyphenation(this, isOn);
  }
  getConsecutiveHyphenLimit(): number {
    return this.ConsecutiveHyphenLimit;
  }
  setConsecutiveHyphenLimit(lines: number): void {
    set.hyphenLimit(this, lines);
  }
  getHyphenationZone(): number {
    return this.HyphenationZone;
  }
  setHyphenationZone(twips: number): void {
    set.hyphenationZone(this, twips);
  }
  isHyphenateCaps(): boolean {
    return !this.DoNotHyphenateCaps;
  }
  /**
   * The stored flag is the negative: isOn = true stores DoNotHyphenateCaps = false, and
   * isHyphenateCaps turns that back into true. Both methods must keep inverting, or neither.
   */
  setHyphenateCaps(isOn: boolean): void {
    set.wholeCaps(this, !isOn);
  }
  getCompatibilityMode(): number {
    return this.CompatibilityMode;
  }
}

const options = { changeType: changestype_Document_SectPr };

/** Commands that change settings of the whole document. */
export const documentSettings = methodsOf<CDocument>()({
  /** Even pages may have headers and footers of their own. Said once for the document. */
  Set_DocumentEvenAndOddHeaders(isDifferent: boolean): void {
    // The imported binding is live, so this compares with the value that the last executed change
    // has set.
    if (isDifferent !== EvenAndOddHeaders)
      AddAndExecuteChange(new CChangesEvenAndOddHeaders(this, EvenAndOddHeaders, isDifferent));
  },
  SetGutterAtTop(isAtTop: boolean): void {
    set.gutterAtTop(this.Settings, isAtTop);
  },
  SetMirrorMargins(isMirrored: boolean): void {
    set.mirrorMargins(this.Settings, isMirrored);
  },

  SetDisplayBackground(isShown: boolean): void {
    set.displayBackground(this.Settings, isShown);
  },

  setAutoHyphenation(isOn: boolean): void {
    const { Settings } = this;
    // Leaves before this.edit is called, so that a repeated value starts no edit. The comparison
    // in setter would come too late for that, as it runs inside the edit.
    if (isOn === Settings.isAutoHyphenation()) return;
    const change = (): void => Settings.setAutoHyphenation(isOn);
    this.edit(historydescription_Document_SetAutoHyphenation, change, undefined, options);
  },
  setConsecutiveHyphenLimit(lines: number): void {
    const { Settings } = this;
    if (lines === Settings.getConsecutiveHyphenLimit()) return;
    const change = (): void => Settings.setConsecutiveHyphenLimit(lines);
    this.edit(historydescription_Document_SetConsecutiveHyphenLimit, change, undefined, options);
  },
  setHyphenateCaps(isOn: boolean): void {
    const { Settings } = this;
    // Both sides are in the positive sense. Compared with DoNotHyphenateCaps instead, real changes
    // would be skipped and idle ones let through.
    if (isOn === Settings.isHyphenateCaps()) return;
    const change = (): void => Settings.setHyphenateCaps(isOn);
    this.edit(historydescription_Document_SetHyphenateCaps, change, undefined, options);
  },

  getAutoHyphenationSettings(): AutoHyphenationSettings {
    const { Settings } = this;
    // The record gets only booleans and numbers, so altering it leaves the document alone until it
    // is handed to setAutoHyphenationSettings.
    const record = new AutoHyphenationSettings();
    record.setAutoHyphenation(Settings.isAutoHyphenation());
    record.setHyphenationZone(Settings.getHyphenationZone());
    record.setHyphenationLimit(Settings.getConsecutiveHyphenLimit());
    record.setHyphenateCaps(Settings.isHyphenateCaps());
    return record;
  },
  /** Takes all of them in one step. */
  setAutoHyphenationSettings(record: AutoHyphenationSettings): void {
    const { Settings } = this;
    // Nothing is compared beforehand, so this.edit is called even for a record that differs in
    // nothing. Each setter still skips an equal value: if only the limit differs, say 2 against 0,
    // one change is recorded.
    const change = (): void => {
      Settings.setAutoHyphenation(record.isAutoHyphenation());
      Settings.setHyphenationZone(record.getHyphenationZone());
      Settings.setConsecutiveHyphenLimit(record.getHyphenationLimit());
      Settings.setHyphenateCaps(record.isHyphenateCaps());
    };
    this.edit(historydescription_Document_SetHyphenateCaps, change, undefined, options);
  },
});
