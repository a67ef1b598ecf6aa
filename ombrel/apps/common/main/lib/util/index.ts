// Loading this module fills `Common.Utils` and the smaller namespaces beside it.
import { KweBrowser } from '#pravik/common/base/browser.ts';
import { UserInfoParser } from '#pravik/common/base/UserInfoParser.ts';
import { getUserInitials } from '#pravik/common/base/userInitials.ts';
import { Common } from '../core/namespaces.ts';
import { browser, isBrowserSupported, showBrowserRestriction } from './browserCheck.ts';
import { enumLock } from './enumLock.ts';
import * as geometry from './geometry.ts';
import { InternalSettings } from './InternalSettings.ts';
import { getSuitableIcons, iconsStr2IconsObj, injectSvgIcons } from './icons.ts';
import { Locale } from './Locale.ts';
import { lockControls } from './lockControls.ts';
import { Metric } from './Metric.ts';
import * as page from './page.ts';
import { strings } from './strings.ts';
import { ThemeColor } from './ThemeColor.ts';

/** The kinds of the text import dialog. */
export const importTextType = {
  DRM: 'DRM',
  CSV: 'CSV',
  TXT: 'TXT',
  Data: 'Data',
  Paste: 'Paste',
  Columns: 'Columns',
} as const;

/**
 * The flags below take a version above 0 as the sign that the browser is the one they name.
 */
const { ieVersion, firefoxVersion, operaVersion } = browser;
/**
 * Each value that geometry.ts and page.ts export lands in `Common.Utils`, so a new export there is
 * published without a change here. Of two entries with one name the later wins. The flags are
 * worked out once, at loading.
 */
const utilities = {
  ...geometry,
  ...page,
  ...browser,
  isIE: ieVersion > 0,
  isGecko: firefoxVersion > 0,
  isChrome: browser.chromeVersion > 0,
  isSafari: browser.safariVersion > 0,
  isOpera: operaVersion > 0,
  isMac: KweBrowser.isMacOs,
  isBrowserSupported,
  showBrowserRestriction,
  InternalSettings,
  String: strings,
  ThemeColor,
  UserInfoParser,
  Metric,
  lockControls,
  importTextType,
  getUserInitials,
  getSuitableIcons,
  injectSvgIcons,
};

type Utilities = typeof utilities;
/**
 * This informs the compiler alone; the assignments at the end put the values there. `CommonUtils`
 * follows the object by its type, but the other members must be kept in step by hand.
 */
declare module '../core/namespaces.ts' {
  interface CommonUtils extends Utilities {}
  interface CommonUI {
    iconsStr2IconsObj: typeof iconsStr2IconsObj;
  }
  interface Common {
    Locale: typeof Locale;
    enumLock: typeof enumLock;
  }
}

// The namespace objects are filled in place, so whoever holds them already sees the new members
// too.
Object.assign(Common.Utils, utilities);
Object.assign(Common.UI, { iconsStr2IconsObj });
Object.assign(Common, { Locale, enumLock });
