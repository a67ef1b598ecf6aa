import {
  historyitem_Theme_AddExtraClrScheme,
  historyitem_Theme_RemoveExtraClrScheme,
  historyitem_Theme_SetColorScheme,
  historyitem_Theme_SetFmtScheme,
  historyitem_Theme_SetFontScheme,
  historyitem_Theme_SetIsThemeOverride,
  historyitem_Theme_SetLnDef,
  historyitem_Theme_SetName,
  historyitem_Theme_SetSpDef,
  historyitem_Theme_SetThemeExt,
  historyitem_Theme_SetTxDef,
} from '../../base/codes/historyItems.ts';
import { historyitem_type_Theme } from '../../base/codes/objectTypes.ts';
import { History } from '../../base/globals.ts';
import { registerObjectClass } from '../../base/ids/objectClasses.ts';
import type { Keeping } from '../../base/records/keptItems.ts';
import { bool, text } from '../../base/records/kinds.ts';
import { type CChangesBase, registerChange } from '../../history/changes/CChangesBase.ts';
import { propertyChange } from '../../history/changes/CChangesBaseProperty.ts';
import { CChangesContentBase } from '../../history/changes/CChangesContentBase.ts';
import type { IdMap } from '../base/CBaseObject.ts';
import { formatObject, ownedObject, recorded } from '../base/formatObject.ts';
import type { ClrMap } from '../colors/ClrMap.ts';
import type { CUniColor } from '../colors/CUniColor.ts';
import type { CEffectLst } from '../effects/CEffectLst.ts';
import type { COuterShdw } from '../effects/effects.ts';
import type { CUniFill } from '../fills/CUniFill.ts';
import { CreateNoFillUniFill, CreateSolidFillRGBA } from '../fills/createFill.ts';
import type { CLn } from '../lines/CLn.ts';
import { CFontProps, CLineStyle } from '../lines/themeStyles.ts';
import { ClrScheme, clrScheme } from './ClrScheme.ts';
import { CFillProp, type CThemeExt, themeExt } from './CThemeExt.ts';
import type { DefaultShapeDefinition } from './DefaultShapeDefinition.ts';
import { ExtraClrScheme } from './ExtraClrScheme.ts';
import { FmtScheme, fmtScheme } from './FmtScheme.ts';
import { type FontNames, FontScheme, fontScheme } from './FontScheme.ts';
import {
  type CKweColorScheme,
  g_oUserColorScheme,
  getIndexColorSchemeInArray,
  getKweColorScheme,
} from './userColorSchemes.ts';

/** The schemes of a theme. */
export class ThemeElements {
  readonly theme: CTheme | null;
  clrScheme = new ClrScheme();
  fontScheme = new FontScheme();
  fmtScheme = new FmtScheme();
  themeExt: CThemeExt | null = null;

  constructor(theme: CTheme | null = null) {
    this.theme = theme;
  }
}

function putFontScheme({ themeElements }: CTheme, scheme: FontScheme): void {
  scheme.takeLanguages(themeElements.fontScheme);
  themeElements.fontScheme = scheme;
}

const CChangesThemeColorScheme = propertyChange(
  historyitem_Theme_SetColorScheme,
  clrScheme,
  (theme: CTheme, scheme) => {
    theme.themeElements.clrScheme = scheme ?? new ClrScheme();
  },
);
const CChangesThemeFontScheme = propertyChange(historyitem_Theme_SetFontScheme, fontScheme, (theme: CTheme, scheme) => {
  putFontScheme(theme, scheme ?? new FontScheme());
});
const CChangesThemeFmtScheme = propertyChange(historyitem_Theme_SetFmtScheme, fmtScheme, (theme: CTheme, scheme) => {
  theme.themeElements.fmtScheme = scheme ?? new FmtScheme();
});
const CChangesThemeExt = propertyChange(historyitem_Theme_SetThemeExt, themeExt, (theme: CTheme, ext) => {
  theme.themeElements.themeExt = ext ?? null;
});

class CChangesThemeAddExtraClrScheme extends CChangesContentBase<CTheme, ExtraClrScheme> {
  protected private_GetChangedArray(): ExtraClrScheme[] {
    return this.Class.extraClrSchemeLst;
  }
}
registerChange(historyitem_Theme_AddExtraClrScheme, CChangesThemeAddExtraClrScheme);

class CChangesThemeRemoveExtraClrScheme extends CChangesThemeAddExtraClrScheme {}
registerChange(historyitem_Theme_RemoveExtraClrScheme, CChangesThemeRemoveExtraClrScheme);

const definition = ownedObject<DefaultShapeDefinition>();

/** The document of a theme: it knows what a change of that reaches. */
export interface ThemedDocument {
  onThemeChanged(theme: CTheme): void;
}

/** The changes that are seen in the document. */
const shownSchemes: readonly number[] = [
  historyitem_Theme_SetColorScheme,
  historyitem_Theme_SetFontScheme,
  historyitem_Theme_SetFmtScheme,
];

/** Style numbers: 0 and 1000 mean no fill, from 1 on fills, from 1001 on those of backgrounds. */
const noFillStyles: readonly number[] = [0, 1000];

/** Where a document takes its colours, fonts and looks from: everything refers to them by name or number. */
export class CTheme extends formatObject(historyitem_type_Theme, {
  name: recorded(historyitem_Theme_SetName, text),
  isThemeOverride: recorded(historyitem_Theme_SetIsThemeOverride, bool),
  spDef: recorded(historyitem_Theme_SetSpDef, definition),
  lnDef: recorded(historyitem_Theme_SetLnDef, definition),
  txDef: recorded(historyitem_Theme_SetTxDef, definition),
}) {
  themeElements = new ThemeElements(this);
  /** The colour schemes that were in use before, and those that came with the document. */
  extraClrSchemeLst: ExtraClrScheme[] = [];
  clrMap: ClrMap | null = null;
  /** The document that owns the theme. */
  presentation: object | null = null;

  override Refresh_RecalcData({ Type }: Pick<CChangesBase, 'Type'>): void {
    if (!shownSchemes.includes(Type)) return;
    const document = this.presentation as Partial<ThemedDocument> | null;
    document?.onThemeChanged?.(this);
  }

  setColorScheme(scheme: ClrScheme): void {
    const { themeElements } = this;
    if (History.CanAddChanges()) History.Add(new CChangesThemeColorScheme(this, themeElements.clrScheme, scheme));
    themeElements.clrScheme = scheme;
  }

  setFontScheme(scheme: FontScheme): void {
    const { themeElements } = this;
    if (History.CanAddChanges()) History.Add(new CChangesThemeFontScheme(this, themeElements.fontScheme, scheme));
    putFontScheme(this, scheme);
  }

  setFormatScheme(scheme: FmtScheme): void {
    const { themeElements } = this;
    if (History.CanAddChanges()) History.Add(new CChangesThemeFmtScheme(this, themeElements.fmtScheme, scheme));
    themeElements.fmtScheme = scheme;
  }

  setThemeExt(ext: CThemeExt | null): void {
    const { themeElements } = this;
    if (History.CanAddChanges()) History.Add(new CChangesThemeExt(this, themeElements.themeExt, ext));
    themeElements.themeExt = ext;
  }

  /** Keeps a colour scheme with the theme: at a place, or behind the others. */
  addExtraClrSceme(scheme: ExtraClrScheme, position = this.extraClrSchemeLst.length): void {
    if (History.CanAddChanges()) History.Add(new CChangesThemeAddExtraClrScheme(this, position, [scheme], true));
    this.extraClrSchemeLst.splice(position, 0, scheme);
  }

  removeExtraClrScheme(index: number): void {
    const scheme = this.extraClrSchemeLst[index];
    if (!scheme) return;
    if (History.CanAddChanges()) History.Add(new CChangesThemeRemoveExtraClrScheme(this, index, [scheme], false));
    this.extraClrSchemeLst.splice(index, 1);
  }

  getExtraClrScheme(name: string): ClrScheme | null {
    return this.extraClrSchemeLst.find((extra) => extra.clrScheme?.name === name)?.clrScheme ?? null;
  }

  getExtraKweColorSchemes(): CKweColorScheme[] {
    return this.extraClrSchemeLst.map((extra) => getKweColorScheme(extra.clrScheme ?? new ClrScheme()));
  }

  /**
   * Gives the theme another colour scheme and keeps the one that it had, unless it can be had again anyway. A kept
   * scheme that comes into use is no longer listed.
   */
  changeColorScheme(scheme: ClrScheme): void {
    const old = this.themeElements.clrScheme;
    this.setColorScheme(scheme);
    const oldForm = getKweColorScheme(old);
    const isKnown =
      getIndexColorSchemeInArray(g_oUserColorScheme, oldForm) >= 0 ||
      getIndexColorSchemeInArray(this.getExtraKweColorSchemes(), oldForm) >= 0;
    if (!isKnown) {
      const kept = new ExtraClrScheme();
      if (this.clrMap) kept.setClrMap(this.clrMap.createDuplicate());
      kept.setClrScheme(old.createDuplicate());
      this.addExtraClrSceme(kept, 0);
    }
    const index = getIndexColorSchemeInArray(this.getExtraKweColorSchemes(), getKweColorScheme(scheme));
    if (index >= 0) this.removeExtraClrScheme(index);
  }

  /** A copy of the fill of a number, with the given colour in the place of the placeholder. Solid black where none is. */
  getFillStyle(index: number, color?: CUniColor | null): CUniFill {
    if (noFillStyles.includes(index)) return CreateNoFillUniFill();
    return this.themeElements.fmtScheme.GetFillStyle(index, color) ?? CreateSolidFillRGBA(0, 0, 0, 255);
  }

  /** A copy of the line of a number, counted from 1, with the given colour in the place of the placeholder. */
  getLnStyle(index: number, color?: CUniColor | null): CLn | null {
    const line = this.themeElements.fmtScheme.lnStyleLst[index - 1]?.createDuplicate();
    line?.Fill?.checkPhColor(color);
    return line ?? null;
  }

  /** The effects of an effect style, counted from 1, with the given colour in the place of the placeholder. */
  getEffects(index: number, color?: CUniColor | null): CEffectLst | null {
    const style = this.themeElements.fmtScheme.effectStyleLst[index - 1];
    const effects = style?.effectProperties?.EffectLst?.createDuplicate() ?? null;
    for (const effect of [effects?.outerShdw, effects?.innerShdw, effects?.glow]) effect?.color?.checkPhColor(color);
    return effects;
  }

  /** The outer shadow of an effect style, counted from 1. */
  getOuterShdw(index: number): COuterShdw | null {
    return this.getEffects(index)?.outerShdw ?? null;
  }

  /** The style of a diagram's text; the look-up writes to the console what it does not find. */
  getFontStyle(index: number, color?: CUniColor | null, forConnector = false): CFontProps {
    if (!index) {
      console.log('idx getFontStyle argument is 0 or isNaN(idx) is true');
      return new CFontProps();
    }
    const group = this.themeElements.themeExt?.fontStylesGroup;
    const style = (forConnector ? group?.connectorFontStyles : group?.fontStyles)?.[index - 1]?.createDuplicate();
    if (style) {
      style.fontPropsObject.color?.checkPhColor(color, false);
      return style;
    }
    console.log('no fontProp object found for idx. Return empty obj', index);
    return new CFontProps();
  }

  /** The ends of a diagram's line. Unlike the other styles of diagrams, these are counted from 0. */
  getLineEndStyle(index: number, forConnector = false): CLineStyle {
    if (!index) {
      console.log('idx getLineEndStyle argument is 0 or isNaN(idx) is true');
      return new CLineStyle();
    }
    const { themeExt } = this.themeElements;
    if (!themeExt) {
      console.log('no theme extension. Default line end 4 is used', index);
      const style = new CLineStyle();
      Object.assign(style.lineEx, { rndg: 0, start: 0, startSize: 2, end: 4, endSize: 2, pattern: 1 });
      return style;
    }
    const { fmtConnectorSchemeLineStyles, fmtSchemeLineStyles } = themeExt.lineStyles;
    const style = (forConnector ? fmtConnectorSchemeLineStyles : fmtSchemeLineStyles)[index];
    if (!style) console.log('no line end style found for idx. Return empty obj', index);
    return style?.createDuplicate() ?? new CLineStyle();
  }

  /** The pattern of a diagram's fill. */
  getFillProp(index: number): CFillProp {
    const prop = new CFillProp();
    prop.pattern = 1;
    if (!index) {
      console.log('idx getFillProp argument is 0 or isNaN(idx) is true');
      return prop;
    }
    const found = this.themeElements.themeExt?.fillStyles[index - 1];
    if (found) prop.pattern = found.pattern;
    else console.log('no FillProp object found for idx. Its ok sometimes. Return default FillProp', index);
    return prop;
  }

  /** A colour of a variation, as the scheme holds it: callers only read it. */
  getVariationClrSchemeColor(variationIndex: number, colorIndex: number): CUniColor | null {
    const variations = this.themeElements.clrScheme.clrSchemeExtLst?.variationClrSchemeLst;
    return variations?.[variationIndex]?.varColor[colorIndex]?.unicolor ?? null;
  }

  override fillObject(copy: this, idMap?: IdMap): void {
    const { clrScheme, fontScheme, fmtScheme } = this.themeElements;
    copy.setName(this.name);
    copy.setColorScheme(clrScheme.createDuplicate());
    copy.setFontScheme(fontScheme.createDuplicate());
    copy.setFormatScheme(fmtScheme.createDuplicate());
    if (this.spDef) copy.setSpDef(this.spDef.createDuplicate(idMap));
    if (this.lnDef) copy.setLnDef(this.lnDef.createDuplicate(idMap));
    if (this.txDef) copy.setTxDef(this.txDef.createDuplicate(idMap));
    for (const extra of this.extraClrSchemeLst) copy.addExtraClrSceme(extra.createDuplicate(idMap));
    (copy as Keeping).kept = (this as Keeping).kept;
  }

  /** Adds the theme's fonts to a map of font names. */
  Document_Get_AllFontNames(fontNames: FontNames): void {
    const { majorFont, minorFont } = this.themeElements.fontScheme;
    for (const { latin, ea, cs } of [majorFont, minorFont]) {
      for (const font of [latin, ea, cs]) if (font) fontNames[font] = 1;
    }
  }

  /** Gives the pictures of the theme's styles their new ids. */
  Reassign_ImageUrls(ids: Readonly<Record<string, string>>): void {
    const { fmtScheme } = this.themeElements;
    const images: string[] = [];
    fmtScheme.getAllRasterImages(images);
    if (!images.some((id) => Object.hasOwn(ids, id))) return;
    const scheme = fmtScheme.createDuplicate();
    scheme.Reassign_ImageUrls(ids);
    this.setFormatScheme(scheme);
  }
}
registerObjectClass(historyitem_type_Theme, () => new CTheme());
