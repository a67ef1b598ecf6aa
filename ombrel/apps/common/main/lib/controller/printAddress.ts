let frame: HTMLIFrameElement | null = null;

/** Prints a file by its address, in a frame of its own that nobody sees. */
export function printAddress(url?: string): void {
  frame?.remove();
  const next = document.createElement('iframe');
  frame = next;
  next.id = 'id-print-frame';
  Object.assign(next.style, {
    display: 'none',
    visibility: 'hidden',
    position: 'fixed',
    right: '0',
    bottom: '0',
  });
  document.body.append(next);
  next.addEventListener('load', () => {
    const address = next.getAttribute('src');
    if (!address) return;
    try {
      const page = next.contentWindow!;
      page.focus();
      page.print();
      page.blur();
      window.focus();
    } catch {
      // A file of another site can't be reached: its own tab can print it.
      window.open(address, '_blank');
    }
  });
  if (url) next.src = url;
}
