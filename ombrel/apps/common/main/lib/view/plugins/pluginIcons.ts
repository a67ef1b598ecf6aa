import { readUrl } from '#pravik/common/base/readUrl.ts';
import type { StateIcons } from '../../component/ButtonCustom.ts';
import { getSuitableIcons } from '../../util/icons.ts';

/** Rules for the icons that plug-ins bring along: a button shows one by its class. */
let sheet: CSSStyleSheet | null = null;
interface PluginIcon {
  readonly cls: string;
  readonly icons: string | readonly unknown[];
  readonly baseUrl: string;
}
const known = new Map<string, PluginIcon>();

/** The addresses of an icon's states; nothing outside the plug-in's own folder. */
export function ownIcons(icons: string | readonly unknown[], baseUrl: string): StateIcons | undefined {
  const given = getSuitableIcons(icons);
  const addressOf = (icon: string | undefined): string | undefined => {
    const address = icon ? readUrl(icon, baseUrl)?.href : undefined;
    return address?.startsWith(baseUrl) ? address : undefined;
  };
  const normal = addressOf(given?.normal);
  return normal === undefined ? undefined : { normal, active: addressOf(given?.active) ?? normal };
}

const ownIcon = (icons: string | readonly unknown[], baseUrl: string): string | undefined =>
  ownIcons(icons, baseUrl)?.normal;

/** The classes of a plug-in's buttons. */
export function pluginIconCls(icons: string | readonly unknown[], baseUrl: string): string {
  if (!ownIcon(icons, baseUrl)) return 'btn-plugins';
  const key = JSON.stringify([baseUrl, icons]);
  const cls = known.get(key)?.cls ?? `plugin-icon-${known.size + 1}`;
  known.set(key, { cls, icons, baseUrl });
  updatePluginIcons();
  return `plugin-icon ${cls}`;
}

/** Chooses the icons that fit the theme and the screen. */
export function updatePluginIcons(): void {
  if (known.size === 0) return;
  if (!sheet) {
    sheet = new CSSStyleSheet();
    document.adoptedStyleSheets.push(sheet);
  }
  const rules = Array.from(known.values(), ({ cls, icons, baseUrl }) => {
    const address = ownIcon(icons, baseUrl);
    return address ? `.icon.plugin-icon.${cls} { background-image: url(${JSON.stringify(address)}); }` : '';
  });
  sheet.replaceSync(rules.join('\n'));
}
