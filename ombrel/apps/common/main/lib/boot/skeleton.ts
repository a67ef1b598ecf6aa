/** Shows the parts of the loading mask that resemble the editor on its way. */
export function showSkeleton(): void {
  const isPdf = new URLSearchParams(location.search).get('fileType') === 'pdf';
  document.body.classList.toggle('pdf-form', isPdf);
  for (const selector of ['.skheader', isPdf ? '#sktoolbar-pdf' : '#sktoolbar', '.skpage']) {
    document.querySelector(`#loading-mask ${selector}`)?.removeAttribute('hidden');
  }
}

/** Takes the mask away once there is something to see under it. */
export function hideSkeleton(): void {
  const mask = document.getElementById('loading-mask');
  if (!mask) return;
  mask.classList.add('fading');
  setTimeout(() => mask.remove(), 200);
}
