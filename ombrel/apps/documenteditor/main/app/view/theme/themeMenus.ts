/*
 * Fills two menus from what the engine offers, colour schemes and pairs of theme fonts, and draws
 * each choice as a preview of itself. A colour item carries the index of its scheme as its value,
 * a font item the pair itself; acting on a choice is left to the owner of the menu. Only the
 * dialog for a pair of one's own changes the theme from here.
 */
import type { CKweColorScheme } from '#pravik/common/format/theme/userColorSchemes.ts';
import { familyOf } from '../../../../../common/main/lib/component/fontFaces.ts';
import type { Menu } from '../../../../../common/main/lib/component/menus/Menu.ts';
import type { MenuItem, MenuItemOptions } from '../../../../../common/main/lib/component/menus/MenuItem.ts';
import type { FrameApi } from '../../../../../common/main/lib/core/engine.ts';
import { html, type Markup } from '../../../../../common/main/lib/core/markup.ts';
import { texts } from '../../../../../common/main/lib/util/Locale.ts';
import { schemeNameText } from '../../../../../common/main/lib/util/schemeNames.ts';
import { ThemeFontsDialog } from './ThemeFontsDialog.ts';

const t = texts('DE.Views.ThemeMenus', {
  textOther: 'Other fonts…',
});

/** Text and background, their darker and lighter forms, and the six accents; colours of links are not shown. */
const shownColors = 10;

/**
 * Takes the scheme first and returns the template that gets the menu item, so each item keeps its
 * own colours. A scheme with fewer colours than the limit shows those it has.
 */
const schemeItem =
  (scheme: CKweColorScheme) =>
  ({ id, caption }: MenuItem): Markup =>
    html`<a id="${id}" class="menu-item" tabindex="-1">
      <span class="theme-colors">${scheme
        .get_colors()
        .slice(0, shownColors)
        .map(({ r, g, b }) => html`<i style="${`background:rgb(${r} ${g} ${b})`}"></i>`)}</span>
      <span class="menu-item-caption">${caption}</span>
    </a>`;

/** The colour schemes: those of the document stand above the others. */
export function fillColorSchemes(menu: Menu, api: FrameApi): void {
  const schemes = api.kwe_getColorSchemes();
  const current = api.kwe_getCurrentColorSchemeIndex();
  const ownCount = api.kwe_getOwnColorSchemesCount();
  for (const [value, scheme] of schemes.entries()) {
    // The line goes before the first scheme that is not the document's own: with two of its own,
    // before index 2. With none there is no line at the top, and if all are its own there is none
    // at the end.
    if (value > 0 && value === ownCount) menu.addItem({ caption: '--' });
    const caption = schemeNameText(scheme.get_name());
    const look = { checkable: true, toggleGroup: 'theme-colors', template: schemeItem(scheme) };
    // The value is the place among the schemes, not in the menu, so the line does not shift it.
    menu.addItem({ caption, value, checked: value === current, ...look });
  }
}

/** The pairs of fonts, each in itself: those of the document come first. */
export function fillFontSchemes(menu: Menu, api: FrameApi): void {
  // The first pair counts as the one in use, here for the check mark and in openFontsDialog as the
  // pair to start from.
  for (const [index, fonts] of api.kwe_getFontSchemes().entries()) {
    const { major, minor } = fonts;
    const item: MenuItemOptions = {
      caption: major,
      value: fonts,
      checkable: true,
      toggleGroup: 'theme-fonts',
      checked: index === 0,
      template: ({ id }) =>
        html`<a id="${id}" class="menu-item" tabindex="-1">
          <span class="menu-item-lines theme-fonts"><b style="${`font-family:${familyOf(major)}`}">${major}</b><span class="menu-item-caption" style="${`font-family:${familyOf(minor)}`}">${minor}</span></span>
        </a>`,
    };
    menu.addItem(item);
  }
  menu.addItem({ caption: '--' });
  // Unlike the pairs, this item has no value.
  menu.addItem({ caption: t.textOther });
}

/** Asks for a pair that the menu does not have. */
export function openFontsDialog(api: FrameApi): void {
  const [current] = api.kwe_getFontSchemes();
  // Without a pair to start from, no dialog opens.
  if (current) new ThemeFontsDialog(api.kwe_getFontNames(), current, (fonts) => api.kwe_changeThemeFonts(fonts)).show();
}
