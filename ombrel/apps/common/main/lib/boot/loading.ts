// What the editors' pages watch while their application is on its way.
import { markStage } from '#pravik/common/api/openingStages.ts';

const timeoutMs = 30_000;

const slowConnection: Record<string, string> = {
  en: 'The connection is too slow, some of the components could not be loaded. Please reload the page.',
  de: 'Die Verbindung ist zu langsam, einige Komponenten konnten nicht geladen werden. Aktualisieren Sie bitte die Seite.',
  es: 'La conexión es muy lenta, algunos de los componentes no han podido cargar. Por favor recargue la página.',
  fr: "La connexion est trop lente, certains des composants n'ons pas pu être chargé. Veuillez recharger la page.",
  ru: 'Слишком медленное соединение, не удается загрузить некоторые компоненты. Пожалуйста, обновите страницу.',
  tr: 'Bağlantı çok yavaş, bileşenlerin bazıları yüklenemedi. Lütfen sayfayı yenileyin.',
};

declare global {
  interface Window {
    /** What the addresses of the page's files end in: the embedding viewer says it. */
    Quelt_urlArgs: string;
    /** What is said when the application doesn't arrive, in the page's language. */
    requireTimeourError(): string;
    /** Called by the application's module once it runs. */
    applicationStarted(): void;
  }
}

/** The two-letter code of the language that the page's address asks for. */
export const pageLanguage = (search: string): string =>
  (new URLSearchParams(search).get('lang') ?? 'en').split(/[-_]/)[0]!.toLowerCase();

export const slowConnectionText = (lang: string): string => slowConnection[lang] ?? slowConnection['en']!;

/** The viewer page around this one has the same origin; any other embedder offers nothing here. */
function viewerUrlArgs(): string {
  try {
    return (window.parent as Window & { APP?: { urlArgs?: string } }).APP?.urlArgs ?? '';
  } catch {
    return '';
  }
}

/** Milliseconds until the page has waited long enough for its next file. A slow network brings one after another. */
function patienceLeft(): number {
  const arrivals = performance.getEntriesByType('resource') as PerformanceResourceTiming[];
  const last = arrivals.reduce((latest, { responseEnd }) => Math.max(latest, responseEnd), 0);
  return last + timeoutMs - performance.now();
}

/** Reloads the page when its application has not begun, and nothing of it has come for half a minute. */
export function watchLoading(): void {
  const lang = pageLanguage(location.search);
  window.Quelt_urlArgs = viewerUrlArgs();
  window.requireTimeourError = () => slowConnectionText(lang);
  const look = (): void => {
    const left = patienceLeft();
    if (left > 0) {
      alarm = setTimeout(look, left);
      return;
    }
    alert(window.requireTimeourError());
    location.reload();
  };
  let alarm = setTimeout(look, timeoutMs);
  window.applicationStarted = () => {
    clearTimeout(alarm);
    markStage('frame');
  };
}
