/*
 * Knows the styles that play a part of their own. The ids of the four defaults are kept in
 * `Default`, while the other styles are looked up by name on each call and so depend on the names
 * in the sheet at that moment. `SetDefaultIds` is the recorded way to change the defaults, and
 * `takeDefaultIds` is the bare write beneath it. The rest decides which styles stand in lists and
 * reads the level of a heading from its name.
 */
import {
  styletype_Character,
  styletype_Numbering,
  styletype_Paragraph,
  styletype_Table,
} from '../../common/base/codes/binary/documentProperties.ts';
import { History } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { getDefaultStyleObject } from './builtInStyles.ts';
import type { CStyle } from './CStyle.ts';
import type { CStyles } from './CStyles.ts';
import { headingLevelOf } from './headingNames.ts';
import { CChangesStylesDefaultStyle, DefaultStyleIds } from './stylesChanges.ts';

// The styles that play a part of their own, by the names under which every document knows them.

export const usualNames = {
  Paragraph: 'Normal',
  Character: 'Default Paragraph Font',
  Table: 'Normal Table',
  Numbering: 'No List',
} as const;
type DefaultName = keyof typeof usualNames;
/**
 * `Object.keys` is typed as plain strings. The cast holds because `usualNames` is a literal with
 * just these keys, and the loops over the defaults rely on it.
 */
export const defaultNames = Object.keys(usualNames) as DefaultName[];
/**
 * Leads from the type of a style to the field of `Default` that holds the default style of that
 * type.
 */
export const defaultOfType: Readonly<Record<number, DefaultName>> = {
  [styletype_Paragraph]: 'Paragraph',
  [styletype_Character]: 'Character',
  [styletype_Table]: 'Table',
  [styletype_Numbering]: 'Numbering',
};

export const stylesRoles = methodsOf<CStyles>()({
  /** Finds the default styles anew where they have gone. */
  UpdateDefaultStyleLinks(): void {
    for (const name of defaultNames) {
      // An id that still leads to a style is kept, whatever that style is called now. The usual
      // name counts only when the id leads nowhere.
      if (!this.Get(this.Default[name])) this.Default[name] = this.GetStyleIdByName(usualNames[name]);
    }
  },

  defaultIds(): DefaultStyleIds {
    const ids = new DefaultStyleIds();
    // A default that is missing is `null` in the sheet but `undefined` in the ids;
    // `takeDefaultIds` turns it back.
    for (const name of defaultNames) ids[name] = this.Default[name] ?? undefined;
    return ids;
  },

  // Records nothing itself, so a change made through this alone has no entry in the history.
  takeDefaultIds(ids: DefaultStyleIds): void {
    for (const name of defaultNames) this.Default[name] = ids[name] ?? null;
  },

  /** Makes other styles the default ones, as a recorded change. */
  SetDefaultIds(ids: DefaultStyleIds): void {
    // The old ids must be read before the new ones are taken, as the recorded change holds both.
    const old = this.defaultIds();
    // Setting the same ids again leaves no entry in the history.
    if (old.Is_Equal(ids)) return;
    History.Add(new CChangesStylesDefaultStyle(this, old, ids));
    this.takeDefaultIds(ids);
  },

  GetDefaultParagraph(): string | null {
    return this.Default.Paragraph;
  },

  Get_Default_Paragraph(): string | null {
    return this.Default.Paragraph;
  },

  GetDefaultCharacter(): string | null {
    return this.Default.Character;
  },

  Get_Default_Table(): string | null {
    return this.Default.Table;
  },

  Get_Default_Numbering(): string | null {
    return this.Default.Numbering;
  },

  Get_Default_ParaList(): string | null {
    return this.GetStyleIdByName('List Paragraph');
  },

  Get_Default_Header(): string | null {
    return this.GetStyleIdByName('header');
  },

  Get_Default_Footer(): string | null {
    return this.GetStyleIdByName('footer');
  },

  GetDefaultFootnoteText(): string | null {
    return this.GetStyleIdByName('footnote text');
  },

  GetDefaultFootnoteReference(): string | null {
    return this.GetStyleIdByName('footnote reference');
  },

  GetDefaultEndnoteText(): string | null {
    return this.GetStyleIdByName('endnote text');
  },

  GetDefaultEndnoteReference(): string | null {
    return this.GetStyleIdByName('endnote reference');
  },

  GetDefaultHyperlink(): string | null {
    return this.GetStyleIdByName('Hyperlink');
  },

  GetDefaultPlaceholderText(): string | null {
    return this.GetStyleIdByName('Placeholder Text');
  },

  // Levels count from 0 and names from 1, so level 0 is `toc 1` and level 8 is `toc 9`.
  GetDefaultTOC(level: number): string | null {
    return this.GetStyleIdByName(`toc ${level + 1}`);
  },

  GetDefaultTOF(): string | null {
    return this.GetStyleIdByName('table of figures');
  },

  /** The style of a heading by its level, from 0 to 8. */
  GetDefaultHeading(level: number): string | null {
    return this.GetStyleIdByName(`heading ${level + 1}`);
  },

  /** Whether a style stands in lists. Some do so once they are used; of the headings the next level does, too. */
  isListed(style: CStyle): boolean {
    // The checks go from strong to weak: `hidden` or a missing `qFormat` rules a style out, and
    // without `semiHidden` it is in. Only semi-hidden styles reach the rule for headings.
    if (!style.qFormat || style.hidden) return false;
    if (!style.semiHidden) return true;
    const level = headingLevelOf(style.Name);
    if (!style.unhideWhenUsed || level < 0) return false;
    // A heading of level 2 is listed once `heading 2`, the one of level 1, is no longer
    // semi-hidden. If that heading is missing from the sheet, the test holds as well, since
    // `undefined` is negated.
    return level === 0 || !this.Get(this.GetDefaultHeading(level - 1))?.semiHidden;
  },

  /** Some programs don't say which styles stand in lists: then those do that people choose from. */
  ListUnmarkedStyles(): void {
    const styles = Object.values(this.Style);
    // One style with a plain true or false is enough, even a false: the document then does say
    // which styles are listed, and nothing is touched.
    if (styles.some(({ qFormat }) => typeof qFormat === 'boolean')) return;
    for (const style of styles) {
      const known = getDefaultStyleObject(style.Name ?? '');
      // A built-in style follows its own definition, whatever its type. One that is not built in
      // is marked only if it is a paragraph style. The others stay unmarked and are not set to
      // false.
      if (known ? known.QFormat : style.Type === styletype_Paragraph) style.Set_QFormat(true);
    }
  },

  GetHeadingLevelById(styleId: string | null | undefined): number {
    return headingLevelOf(this.Get(styleId)?.Name);
  },

  GetHeadingLevelByName(name: string): number {
    return headingLevelOf(name);
  },
});
