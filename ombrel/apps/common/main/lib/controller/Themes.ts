import { GlobalSkin } from '#pravik/common/base/skin.ts';
import {
  create_colors_css,
  inject_style_tag,
  ownThemeTypes,
  prefersDark,
  readStoredTheme,
  type StoredTheme,
  storedThemeKey,
  type ThemeType,
} from '../boot/themes.ts';
import { localStorage } from '../core/localStorage.ts';
import { NotificationCenter } from '../core/NotificationCenter.ts';
import { Common } from '../core/namespaces.ts';
import { removeSvgIcons } from '../util/icons.ts';
import { Locale, texts } from '../util/Locale.ts';

declare module '../core/namespaces.ts' {
  interface CommonUI {
    Themes: typeof Themes;
  }
}

/** A theme as a themes file describes it. */
export interface ThemeObject {
  id: string;
  name?: string;
  l10n?: Record<string, string>;
  type?: ThemeType;
  colors?: Record<string, string>;
  /** The folder with the theme's own icons, as seen from its file. */
  icons?: string;
}

export interface ThemeEntry {
  text: string;
  type: ThemeType;
  src?: ThemeObject;
  /** The system's own themes never change. */
  source?: 'static';
  icons?: string;
}

const themeTexts = texts('Common.UI.Themes', {
  txtThemeLight: 'Light',
  txtThemeDark: 'Dark',
  txtThemeNight: 'Night',
});

const ownNames: Record<string, keyof typeof themeTexts> = {
  'theme-light': 'txtThemeLight',
  'theme-dark': 'txtThemeDark',
  'theme-night': 'txtThemeNight',
};

const ownTheme = ([id, type]: [string, ThemeType]): [string, ThemeEntry] => [
  id,
  {
    // Read late: translations arrive after this module.
    get text() {
      return themeTexts[ownNames[id]!];
    },
    type,
    source: 'static',
  },
];

const themes = new Map<string, ThemeEntry>(Object.entries(ownThemeTypes).map(ownTheme));
/** The addresses of the files that have been read. */
const themeFiles = new Set<string>();
/** The names of all colour variables, from the style sheet that declares them. */
let colorNames: string[] | undefined;

/** Neither another site's sheet can be read nor one that got lost on its way: they hold no colours of the interface. */
function rulesOf(sheet: CSSStyleSheet): Iterable<CSSRule> {
  try {
    return sheet.cssRules;
  } catch {
    return [];
  }
}

function readColorNames(): string[] {
  const names = new Set<string>();
  for (const sheet of document.styleSheets)
    for (const rule of rulesOf(sheet)) {
      if (!(rule instanceof CSSStyleRule) || !rule.selectorText.includes('.theme-type-light')) continue;
      for (const name of rule.style) if (name.startsWith('--')) names.add(name);
    }
  return [...names];
}

function isThemeObject(value: unknown): value is ThemeObject {
  const id = (value as ThemeObject | null)?.id;
  // The id becomes a class name of the page.
  return typeof id === 'string' && /^[\w-]+$/.test(id);
}

/** The native application around the page, which has themes of its own. */
const desktop = (): Common['Controllers']['Desktop'] | undefined => {
  const host = Common.Controllers.Desktop;
  return host?.isActive() ? host : undefined;
};

export const Themes = {
  available: (): boolean => true,

  currentThemeId: (): string => window.uitheme.id,

  defaultThemeId(): string {
    return this.get_system_default_theme().id;
  },

  isDarkTheme: (): boolean => document.body.classList.contains('theme-type-dark'),

  currentThemeColor: (name: string): string => getComputedStyle(document.body).getPropertyValue(name).trim(),

  /** The font of the interface, for what can't take it from the page: drawn text and frames. */
  getThemeProps(name: string): { size: string; name: string } | undefined {
    if (name !== 'font') return undefined;
    const { fontSize, fontFamily } = getComputedStyle(document.body);
    return { size: fontSize, name: fontFamily };
  },

  /** All themes by id, in the order of a menu. */
  map: (): ReadonlyMap<string, ThemeEntry> => themes,

  get_system_default_theme(): { id: string; info: ThemeEntry | undefined } {
    const host = desktop();
    const isDark = host ? host.systemThemeType() === 'dark' : prefersDark();
    const id = isDark ? window.uitheme.DEFAULT_DARK_THEME_ID : window.uitheme.DEFAULT_LIGHT_THEME_ID;
    return { id, info: themes.get(id) };
  },

  /** Adds the themes of a file. The addresses of further files are relative to it; the answer is whether those were there. */
  async parse_themes_object(content: unknown, address: string | URL = location.href): Promise<boolean> {
    const others: Promise<boolean>[] = [];
    const language = Locale.getCurrentLanguage();
    const add = (theme: ThemeObject): void => {
      const text = theme.l10n?.[language] ?? theme.name ?? theme.id;
      const icons = typeof theme.icons === 'string' && { icons: new URL(theme.icons, address).href };
      themes.set(theme.id, { text, type: theme.type === 'dark' ? 'dark' : 'light', src: theme, ...icons });
    };
    const list = (content as { themes?: unknown } | null)?.themes;
    if (Array.isArray(list)) {
      for (const item of list) {
        if (typeof item === 'string') others.push(this.load(new URL(item, address)));
        else if (isThemeObject(item)) add(item);
      }
    } else if (isThemeObject(content)) {
      add(content);
    }
    NotificationCenter.trigger('uitheme:countchanged');
    return (await Promise.all(others)).every(Boolean);
  },

  /** Reads a themes file and those that it names, each once. False when nobody can tell now what they hold. */
  async load(address: URL): Promise<boolean> {
    if (themeFiles.has(address.href)) return true;
    themeFiles.add(address.href);
    let isKnown = false;
    try {
      const response = await fetch(address);
      // One that isn't there holds none; a server that fails says nothing.
      if (response.ok) isKnown = await this.parse_themes_object(await response.json(), address);
      else isKnown = response.status < 500;
    } catch (error) {
      console.warn(`The themes of ${address.pathname} can't be read: ${error}`);
    }
    if (!isKnown) themeFiles.delete(address.href);
    return isKnown;
  },

  async on_document_ready(): Promise<void> {
    const host = desktop();
    let isComplete = true;
    if (!host) isComplete = await this.load(new URL('../../../../themes.json', location.href));
    else if (host.localThemes()) isComplete = await this.parse_themes_object({ themes: host.localThemes() });
    // Who has no connection keeps the theme of the last visit.
    if (isComplete || themes.has(window.uitheme.id)) this.check_launched_custom_theme();
  },

  /** The theme of the last visit may have changed since, or be gone. */
  check_launched_custom_theme(): void {
    const entry = themes.get(window.uitheme.id);
    if (!entry) {
      const { id, info } = this.get_system_default_theme();
      this.show(id, info);
    } else if (entry.source !== 'static') {
      this.show(window.uitheme.id, entry);
    }
    const stored = readStoredTheme(localStorage.getItem(storedThemeKey));
    if (stored?.id !== window.uitheme.id) this.store();
  },

  /** Gives the page a theme's classes and colours. */
  show(id: string, entry: ThemeEntry | undefined): void {
    const { classList } = document.body;
    classList.remove(...[...classList].filter((name) => name.startsWith('theme-')));
    classList.add(id, `theme-type-${entry?.type ?? 'light'}`);
    window.uitheme.id = id;
    const colors = create_colors_css(id, entry?.src?.colors);
    document.getElementById(`${id}-colors`)?.remove();
    if (colors) inject_style_tag(colors, `${id}-colors`);
    removeSvgIcons();
    if (entry?.icons) window.uitheme.apply_icons_from_url(id, entry.icons);
    this.applySkin();
  },

  /** Keeps the theme for the next visit, which shows it before any module is loaded. */
  store(isChosen = false): void {
    const id = this.currentThemeId();
    const entry = themes.get(id);
    colorNames ??= readColorNames();
    const style = getComputedStyle(document.body);
    const record: StoredTheme = {
      id,
      type: entry?.type ?? 'light',
      text: entry?.text ?? '',
      isChosen,
      colors: Object.fromEntries(colorNames.map((name) => [name.slice(2), style.getPropertyValue(name).trim()])),
      ...(entry?.icons !== undefined && { icons: entry.icons }),
    };
    localStorage.setItem(storedThemeKey, JSON.stringify(record));
  },

  /** Gives the engine the colours of what it draws around the pages. */
  applySkin(): void {
    const color = (name: string): string => this.currentThemeColor(name);
    Object.assign(GlobalSkin, {
      Type: this.isDarkTheme() ? 'dark' : 'light',
      RulerOutline: color('--canvas-ruler-border'),
      RulerLight: color('--canvas-ruler-background'),
      RulerDark: color('--canvas-ruler-margins-background'),
      RulerMark: color('--canvas-ruler-mark'),
      ContentControlsHover: color('--highlight-button-hover'),
      BackgroundColor: color('--canvas-background'),
      PageOutline: color('--canvas-page-border'),
      ScrollBar: {
        backgroundColor: color('--canvas-background'),
        scrollerColor: color('--canvas-scroll-thumb'),
        scrollerHoverColor: color('--canvas-scroll-thumb-hover'),
        scrollerActiveColor: color('--canvas-scroll-thumb-pressed'),
        borderColor: color('--canvas-scroll-thumb'),
        piperColor: color('--canvas-background'),
        arrowColor: color('--canvas-scroll-thumb-pressed'),
      },
    });
  },

  /** Changes along with the system, as long as nobody chose a theme. */
  followSystem(): void {
    matchMedia('(prefers-color-scheme: dark)').addEventListener('change', () => {
      if (readStoredTheme(localStorage.getItem(storedThemeKey))?.isChosen) return;
      const { id, info } = this.get_system_default_theme();
      this.show(id, info);
      this.store();
      NotificationCenter.trigger('uitheme:changed', id);
    });
  },

  /** Changes the interface to a theme, and keeps it: also the one that only the system has asked for until now. */
  setTheme(id: string): void {
    const entry = themes.get(id);
    if (!entry) return;
    const isOther = id !== this.currentThemeId();
    if (isOther) this.show(id, entry);
    this.store(true);
    if (isOther) NotificationCenter.trigger('uitheme:changed', id);
  },
};

Common.UI.Themes = Themes;
