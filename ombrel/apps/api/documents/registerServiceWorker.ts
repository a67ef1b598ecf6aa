const scriptName = 'document_editor_service_worker';
/** A page that was loaded past the service worker never gets it. A slow phone takes a while. */
const longestStartMs = 30_000;

/** Registers the editors' service worker, and removes those that an earlier place of the pages left behind. */
export async function registerServiceWorker(): Promise<void> {
  if (!('serviceWorker' in navigator) || location.origin.startsWith('file://') || location.protocol === 'file:') return;
  try {
    const { serviceWorker } = navigator;
    const isInCharge = new Promise((resolve) => {
      if (serviceWorker.controller) resolve(null);
      else serviceWorker.addEventListener('controllerchange', resolve, { once: true });
    });
    const registration = await serviceWorker.register(new URL(`../../../../${scriptName}.js`, location.href));
    for (const other of await serviceWorker.getRegistrations()) {
      const isStale = other.scope !== registration.scope && other.active?.scriptURL.endsWith(`/${scriptName}.js`);
      if (isStale) await other.unregister();
    }
    // What is asked for before that, it would not keep. A worker that has just started is ready a moment earlier.
    await Promise.race([isInCharge, new Promise((resolve) => setTimeout(resolve, longestStartMs))]);
  } catch (error) {
    console.error(`Registration failed with ${error}`);
  }
}
