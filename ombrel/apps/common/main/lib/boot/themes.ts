// The theme a page starts with. This runs before the page is first painted, ahead of every module, so that nobody sees the
// wrong colours flash.

export type ThemeType = 'dark' | 'light';

/** The theme of the last visit, as settings keep it. */
export interface StoredTheme {
  id: string;
  type: ThemeType;
  text?: string;
  /** The person chose it; otherwise the page follows the system's theme. */
  isChosen?: boolean;
  /** Colour variables, without their leading "--". */
  colors?: Record<string, string>;
  icons?: unknown;
}

export interface ThemeLaunch {
  /** The theme the page launched with. */
  id: string;
  readonly DEFAULT_DARK_THEME_ID: string;
  readonly DEFAULT_LIGHT_THEME_ID: string;
  /** Icon sprites that wait for the application. */
  svg_icons?: string[];
  apply_icons_from_url(themeid: string, url: string): void;
}

declare global {
  interface Window {
    uitheme: ThemeLaunch;
  }
}

export const storedThemeKey = 'ui-theme';
export const DEFAULT_DARK_THEME_ID = 'theme-dark';
export const DEFAULT_LIGHT_THEME_ID = 'theme-light';
/** The themes whose colours are in the interface's own style sheet. */
export const ownThemeTypes: Readonly<Record<string, ThemeType>> = {
  [DEFAULT_LIGHT_THEME_ID]: 'light',
  [DEFAULT_DARK_THEME_ID]: 'dark',
  'theme-night': 'dark',
};

/** Adds a style sheet to the page; one with an id is added only once. */
export function inject_style_tag(content: string, id?: string): void {
  if (id && document.getElementById(id)) return;
  const style = document.createElement('style');
  style.textContent = content;
  if (id) style.id = id;
  document.head.append(style);
}

/** The style rule with the colours of a theme. */
export function create_colors_css(
  id: string | undefined,
  colors: Record<string, string> | undefined,
): string | undefined {
  if (!id || !colors) return undefined;
  const obsolete = 'highlight-toolbar-tab-underline';
  const declarations = Object.entries(colors).flatMap(([name, value]) => {
    // A name or value with these characters would end the rule and begin another.
    if (/[;{}<>]/.test(name + value)) return [];
    if (name !== obsolete) return [`--${name}:${value};`];
    console.log(
      `Obsolete: The '${obsolete}' color for interface themes is deprecated. Please use '${obsolete}-document', '${obsolete}-presentation', etc. instead.`,
    );
    return ['document', 'spreadsheet', 'presentation', 'pdf', 'visio'].map((editor) => `--${name}-${editor}:${value};`);
  });
  return `:root .${CSS.escape(id)}{${declarations.join('')}}`;
}

const spriteSizes = ['small', 'big', 'huge'];
const spriteScales = { 100: '', 125: '@1.25x', 150: '@1.5x', 175: '@1.75x', 200: '@2x' };
const documentFormatSprites = '../../common/main/resources/img/doc-formats/';

/** The scripts that take SVG sprites into the page come later than the first theme. */
interface IconLoader {
  Common?: { Utils?: { injectSvgIcons?(urls: readonly string[], isForce: boolean): void } };
}

/** Publishes the icon sprites of a theme that lie in a folder. */
export function apply_icons_from_url(themeid: string, url: string): void {
  if (!url) return;
  const base = url.endsWith('/') ? url : `${url}/`;
  const declarations = spriteSizes.flatMap((size) =>
    Object.entries(spriteScales).map(
      ([scale, suffix]) => `--sprite-button-${size}-${scale}:url(${base}icons${size}${suffix}.png)`,
    ),
  );
  inject_style_tag(`.${themeid}{${declarations.join(';')};}`, themeid);
  // The pictures are addressed from the style sheet, the SVG files from the page.
  const svgBase = base.startsWith('../img/') ? base.replace('..', './resources') : base;
  const sprites = spriteSizes.map((size) => `${svgBase}icons${size}@2.5x.svg`);
  const injectSvgIcons = (window as IconLoader).Common?.Utils?.injectSvgIcons;
  if (injectSvgIcons) injectSvgIcons([...sprites, `${documentFormatSprites}formats@2.5x.svg`], true);
  else window.uitheme.svg_icons = sprites;
}

export const prefersDark = (): boolean => matchMedia('(prefers-color-scheme: dark)').matches;

/** The theme record that settings hold, if they hold one that can be used. */
export function readStoredTheme(text: string | null): StoredTheme | undefined {
  try {
    const stored: unknown = JSON.parse(text ?? 'null');
    const { id, type } = (stored ?? {}) as Partial<StoredTheme>;
    const isUsable = typeof id === 'string' && /^[\w-]+$/.test(id) && (type === 'dark' || type === 'light');
    return isUsable ? (stored as StoredTheme) : undefined;
  } catch {
    return undefined;
  }
}

function storedTheme(): StoredTheme | undefined {
  try {
    return readStoredTheme(localStorage.getItem(storedThemeKey));
  } catch {
    // A web view can forbid its pages to store anything.
    return undefined;
  }
}

/** Gives the page its theme: the one that the person chose last, or the system's. */
export function launchTheme(): void {
  const kept = storedTheme();
  const stored = kept?.isChosen ? kept : undefined;
  const isDark = stored ? stored.type === 'dark' : prefersDark();
  const id = stored?.id ?? (isDark ? DEFAULT_DARK_THEME_ID : DEFAULT_LIGHT_THEME_ID);
  window.uitheme = { id, DEFAULT_DARK_THEME_ID, DEFAULT_LIGHT_THEME_ID, apply_icons_from_url };
  document.body.classList.add(id, isDark ? 'theme-type-dark' : 'theme-type-light');
  const colors = Object.hasOwn(ownThemeTypes, id) ? undefined : create_colors_css(id, stored?.colors);
  if (colors) inject_style_tag(colors, `${id}-colors`);
}
