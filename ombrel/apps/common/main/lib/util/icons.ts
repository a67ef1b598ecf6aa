import { applicationPixelRatio } from './geometry.ts';

/** The addresses of an icon's states. */
export interface IconUrls {
  normal: string;
  hover: string;
  active: string;
}

type IconRecord = Partial<IconUrls> & { normal: string };

/** A variant of an icon: for a theme or a style, with a record for each scale in percent, "default" or "*". */
export type IconVariant = { theme?: string; style?: string } & { [scale: string]: IconRecord | string | undefined };

/** What an icon is chosen for. */
export interface IconSurroundings {
  themeId: string;
  isDark: boolean;
  ratio: number;
}

const surroundings = (): IconSurroundings => ({
  themeId: window.uitheme?.id ?? '',
  isDark: document.body.classList.contains('theme-type-dark'),
  ratio: applicationPixelRatio(),
});

/** One address describes an icon that looks the same everywhere. */
export const iconsStr2IconsObj = (icons: string | readonly unknown[]): readonly unknown[] =>
  typeof icons === 'string' ? [icons] : icons;

function recordFor(variant: IconVariant, ratio: number): IconRecord | undefined {
  const target = ratio * 100;
  const fallback = (variant['default'] ?? variant['*']) as IconRecord | undefined;
  let best: IconRecord | undefined;
  let distance = 10_000;
  for (const [scale, record] of Object.entries(variant)) {
    if (!/^\d+$/.test(scale) || Math.abs(target - Number(scale)) >= distance - 0.01) continue;
    distance = Math.abs(target - Number(scale));
    best = record as IconRecord;
  }
  return distance > 0.01 && fallback ? fallback : best;
}

/** The icon that fits the theme and the screen. */
export function getSuitableIcons(
  icons: string | readonly unknown[] | null | undefined,
  { themeId, isDark, ratio }: IconSurroundings = surroundings(),
): IconUrls | undefined {
  if (!icons?.length) return undefined;
  const list = iconsStr2IconsObj(icons);
  if (typeof list[0] === 'string') {
    const url = list[(ratio > 1 && list.length > 1 ? 1 : 0) + (list.length > 2 ? 2 : 0)] as string;
    return { normal: url, hover: url, active: url };
  }
  const variants = list as IconVariant[];
  const style = isDark ? 'dark' : 'light';
  const variant =
    variants.find(({ theme }) => theme?.toLowerCase() === themeId.toLowerCase()) ??
    variants.find((candidate) => candidate.style?.toLowerCase() === style) ??
    variants[0]!;
  const { normal = '', hover = normal, active = normal } = recordFor(variant, ratio) ?? {};
  return { normal, hover, active };
}

/** Shows the interface's own icons again. */
export function removeSvgIcons(): void {
  for (const sprite of document.querySelectorAll('.inlined-svg [data-sprite]')) sprite.remove();
}

/** Takes the symbols of SVG sprites into the page, where icons refer to them. Forced, a sprite replaces its earlier symbols. */
export async function injectSvgIcons(urls: readonly string[], isForce = false): Promise<void> {
  const store = document.querySelector('.inlined-svg');
  if (!store) return;
  await Promise.all(
    urls.map(async (url) => {
      const name = url.slice(url.lastIndexOf('/') + 1);
      const present = store.querySelector(`[data-sprite="${CSS.escape(name)}"]`);
      if (present && !isForce) return;
      const response = await fetch(url);
      if (!response.ok) return;
      const sprite = new DOMParser().parseFromString(await response.text(), 'image/svg+xml').documentElement;
      if (sprite.localName !== 'svg') return;
      sprite.setAttribute('data-sprite', name);
      present?.remove();
      // Of two symbols with one id the first is shown: these come before the interface's own.
      store.prepend(sprite);
    }),
  );
}
