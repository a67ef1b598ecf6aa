// How this person writes numbers and dates: as the settings say, else as the host does, else as the language of the page.
import type { EditorApiBase } from '#pravik/common/api/EditorApiBase.ts';
import { localStorage } from '../core/localStorage.ts';
import { NotificationCenter } from '../core/NotificationCenter.ts';

export interface CultureChoice {
  /** The number of a culture; null follows the host. */
  region: number | null;
  /** Separators of the person's own; empty ones are those of the culture. */
  decimal: string;
  group: string;
}

const keys = { region: 'settings-regional', decimal: 'settings-decimal', group: 'settings-group' } as const;
const keyOf = (name: keyof typeof keys): string => localStorage.getPrefix() + keys[name];

export function readCulture(): CultureChoice {
  const region = localStorage.getItemAsInt(keyOf('region'), 0);
  return {
    region: region > 0 ? region : null,
    decimal: localStorage.getItem(keyOf('decimal')) ?? '',
    group: localStorage.getItem(keyOf('group')) ?? '',
  };
}

export function chooseCulture(choice: CultureChoice): void {
  for (const name of Object.keys(keys) as (keyof typeof keys)[]) {
    const value = choice[name];
    if (value) localStorage.setItem(keyOf(name), value);
    else localStorage.removeItem(keyOf(name));
  }
  NotificationCenter.trigger('settings:culturechanged');
}

type CultureApi = Pick<EditorApiBase, 'kwe_setLocale'>;

/** The engine follows the setting; without one it does as the host, whose own region or language this is. */
export function followCulture(api: CultureApi, ofHost: string | number): void {
  const apply = (): void => {
    const { region, decimal, group } = readCulture();
    api.kwe_setLocale(region ?? ofHost, decimal, group);
  };
  apply();
  NotificationCenter.on('settings:culturechanged', apply);
}
