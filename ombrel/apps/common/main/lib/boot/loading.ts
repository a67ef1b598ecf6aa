// What the editors' pages watch while their application is on its way.
import { markStage } from '#pravik/common/api/openingStages.ts';
import { noteBrokenScripts, watchArrivals } from '#pravik/common/api/watchArrivals.ts';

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

/** Reloads the page when its application has not begun, and nothing of it comes any more. */
export function watchLoading(): void {
  const lang = pageLanguage(location.search);
  window.Quelt_urlArgs = viewerUrlArgs();
  window.requireTimeourError = () => slowConnectionText(lang);
  noteBrokenScripts();
  const stop = watchArrivals(
    () => window,
    timeoutMs,
    () => {
      alert(window.requireTimeourError());
      location.reload();
    },
  );
  window.applicationStarted = () => {
    stop();
    markStage('frame');
  };
}
