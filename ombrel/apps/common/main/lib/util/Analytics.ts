import { Common } from '../core/namespaces.ts';

declare module '../core/namespaces.ts' {
  interface CommonComponent {
    Analytics: typeof Analytics;
  }
}

/** Where the tracker of an analytics service comes from. Without hosts nothing is loaded and nobody is counted. */
export interface TrackerHosts {
  secure: string;
  plain: string;
}

const scope = globalThis as { _gaq?: unknown[][] };
let category: string | undefined;

const isGiven = (value: unknown): boolean => value !== undefined && value !== null;

/** Counts how the interface is used, where whoever deploys it has chosen a service for that. */
export const Analytics = {
  initialize(id: string, name: string, hosts?: TrackerHosts): void {
    if (!id) throw new Error('Analytics: invalid id.');
    if (!name || typeof name !== 'string') throw new Error('Analytics: invalid category type.');
    category = name;
    if (!hosts) return;
    scope._gaq ??= [];
    scope._gaq.push(['_setAccount', id], ['_trackPageview']);
    const script = document.createElement('script');
    script.async = true;
    script.src = location.protocol === 'https:' ? hosts.secure : hosts.plain;
    document.head.append(script);
  },

  trackEvent(action?: string, label?: string, value?: number): void {
    if (isGiven(action) && typeof action !== 'string') throw new Error('Analytics: invalid action type.');
    if (isGiven(label) && typeof label !== 'string') throw new Error('Analytics: invalid label type.');
    if (isGiven(value) && !Number.isFinite(value)) throw new Error('Analytics: invalid value type.');
    if (!scope._gaq) return;
    if (category === undefined) throw new Error('Analytics is not initialized.');
    scope._gaq.push(['_trackEvent', category, action, label, value]);
  },
};

Common.component.Analytics = Analytics;
