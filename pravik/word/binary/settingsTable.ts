import {
  c_oSerCompat,
  compatibilityFlags,
  compatibilityUri,
  c_oSerClrSchemeMapping as Mapping,
  c_oSer_SettingsType as T,
} from '../../common/base/codes/documentBinary.ts';
import * as scheme from '../../common/base/codes/schemeColors.ts';
import { document_compatibility_mode_Word12 } from '../../common/base/codes/textFormatting.ts';
import { EvenAndOddHeaders } from '../../common/base/globals.ts';
import { closeItem, items } from '../../common/base/memory/itemFraming.ts';
import { g_dKoef_twips_to_mm } from '../../common/base/units.ts';
import { type ClrMap, GenerateDefaultColorMap } from '../../common/format/colors/ClrMap.ts';
import type { CDocument } from '../document/CDocument.ts';
import { MathPr } from '../properties/MathPr.ts';
import { schemeColorOf } from '../styles/CreateThemeUnifill.ts';
import { equationSettings } from './equationProperties.ts';
import type { ItemInput, ItemOutput } from './ItemList.ts';

/** The rules of older programs that layout follows: the flag of each in a file, and its name in the settings. */
const olderRules = [
  ['balanceSingleByteDoubleByteWidth', 'BalanceSingleByteDoubleByteWidth'],
  ['ulTrailSpace', 'UlTrailSpace'],
  ['doNotExpandShiftReturn', 'DoNotExpandShiftReturn'],
  ['useFELayout', 'UseFELayout'],
  ['splitPgBreakAndParaMark', 'SplitPageBreakAndParaMark'],
  ['adjustLineHeightInTable', 'AdjustLineHeightInTable'],
  ['doNotUseHTMLParagraphAutoSpacing', 'DoNotUseHTMLParagraphAutoSpacing'],
] as const;
const flagWords = [c_oSerCompat.Flags1, c_oSerCompat.Flags2, c_oSerCompat.Flags3];

function readCompatibility({ stream }: ItemInput, length: number, document: CDocument): void {
  items.read(stream, length, (item, size) => {
    const word = flagWords.indexOf(item);
    if (word !== -1) {
      const bits = stream.GetLong();
      for (const [flag, name] of olderRules) {
        const place = compatibilityFlags.indexOf(flag);
        if (place >> 5 === word) document.Settings[name] = ((bits >>> (place & 31)) & 1) === 1;
      }
    }
    if (item !== c_oSerCompat.CompatSetting) return;
    const setting = { name: '', uri: '', value: '' };
    items.read(stream, size, (part, inner) => {
      if (part === c_oSerCompat.CompatName) setting.name = stream.GetString2LE(inner);
      else if (part === c_oSerCompat.CompatUri) setting.uri = stream.GetString2LE(inner);
      else if (part === c_oSerCompat.CompatValue) setting.value = stream.GetString2LE(inner);
    });
    const mode = Number.parseInt(setting.value, 10);
    if (setting.name === 'compatibilityMode' && setting.uri === compatibilityUri && Number.isFinite(mode))
      document.Settings.CompatibilityMode = mode;
  });
}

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
  const map = GenerateDefaultColorMap();
  items.read(stream, length, (item) => {
    const slot = mappedSlots[item];
    const color = schemeColorOf(stream.GetUChar());
    if (slot !== undefined && color !== undefined) map.setClr(slot, color);
  });
  return map;
}

/** What commands change. All other settings go back into the file as they came. */
const changing: readonly number[] = [T.TrackRevisions, T.EvenAndOddHeaders];

export function writeSettingsTable({ memory }: ItemOutput, document: CDocument): void {
  if (document.TrackRevisions) items.byte(memory, T.TrackRevisions, 1);
  if (EvenAndOddHeaders) items.byte(memory, T.EvenAndOddHeaders, 1);
  for (const { item, bytes } of document.keptSettings) {
    const mark = items.open(memory, item);
    memory.WriteBuffer(bytes);
    closeItem(memory, mark);
  }
}

/** Reads the settings that layout and colours follow. */
export function readSettingsTable(input: ItemInput, length: number, document: CDocument): void {
  const { stream, result } = input;
  const { Settings } = document;
  // A document that does not say so was made before the rules could be told apart.
  Settings.CompatibilityMode = document_compatibility_mode_Word12;
  for (const [, name] of olderRules) Settings[name] = false;
  document.keptSettings = [];
  const keep = (item: number, size: number): void => {
    const bytes = stream.data.slice(stream.cur, stream.cur + size);
    document.keptSettings.push({ item, bytes });
  };
  const take = (item: number, size: number): void => {
    if (!changing.includes(item)) keep(item, size);
    switch (item) {
      case T.ClrSchemeMapping:
        document.clrSchemeMap = readColorMap(input, size);
        break;
      case T.DefaultTabStopTwips:
        Settings.DefaultTab = stream.GetLong() * g_dKoef_twips_to_mm;
        break;
      case T.TrackRevisions:
        document.TrackRevisions = stream.GetBool();
        break;
      case T.Compat:
        readCompatibility(input, size, document);
        break;
      case T.EvenAndOddHeaders:
        result.EvenAndOddHeaders = stream.GetBool();
        break;
      case T.MirrorMargins:
        Settings.MirrorMargins = stream.GetBool();
        break;
      case T.GutterAtTop:
        Settings.GutterAtTop = stream.GetBool();
        break;
      case T.AutoHyphenation:
        Settings.AutoHyphenation = stream.GetBool();
        break;
      case T.ConsecutiveHyphenLimit:
        Settings.ConsecutiveHyphenLimit = stream.GetLong();
        break;
      case T.MathPr:
        Settings.MathSettings = equationSettings.read(input, size, new MathPr());
        break;
      case T.HyphenationZoneTwips:
        Settings.HyphenationZone = stream.GetLong();
        break;
      default:
    }
  };
  items.read(stream, length, take, keep);
}
