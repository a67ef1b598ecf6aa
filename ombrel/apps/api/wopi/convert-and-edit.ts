// Shows the progress of a conversion that the server runs before editing, and leads to the converted file.

interface ConversionStatus {
  error?: unknown;
  endConvert?: boolean;
  fileUrl?: string;
}

const pollMs = 1000;

function show(view: 'progress' | 'success' | 'error'): void {
  for (const panel of document.querySelectorAll<HTMLElement>('.panel')) panel.hidden = panel.id !== view;
}

/** Sends the top window to a web page; an address of any other kind could run a script there. */
function redirect(address: string): void {
  try {
    const url = new URL(address, location.href);
    if (!/^https?:$/.test(url.protocol)) throw new Error(`not a web address: ${address}`);
    window.top?.location.replace(url.href);
  } catch (error) {
    console.error(error);
  }
}

/** Asks for the conversion's status until it has ended one way or the other. */
async function checkStatus(address: string, success: (fileUrl: string) => void, failure: () => void): Promise<void> {
  try {
    const response = await fetch(address);
    if (!response.ok) throw new Error(`HTTP ${response.status}`);
    const status: ConversionStatus = await response.json();
    if ('error' in status) failure();
    else if (status.endConvert === true) success(String(status.fileUrl));
    else setTimeout(() => checkStatus(address, success, failure), pollMs);
  } catch (error) {
    console.error(error);
    failure();
  }
}

const { statusHandler } = document.documentElement.dataset;
if (!statusHandler || statusHandler.includes('{{')) show('error');
else {
  const succeed = (fileUrl: string): void => {
    show('success');
    document.getElementById('btn_end')?.addEventListener('click', () => redirect(fileUrl));
  };
  checkStatus(statusHandler, succeed, () => show('error'));
}
