/** Shows the parts of the loading mask that resemble the editor on its way. */
export function showSkeleton(): void {
  const isPdf = new URLSearchParams(location.search).get('fileType') === 'pdf';
  document.body.classList.toggle('pdf-form', isPdf);
  for (const selector of ['.skheader', isPdf ? '#sktoolbar-pdf' : '#sktoolbar', '.skpage']) {
    document.querySelector(`#loading-mask ${selector}`)?.removeAttribute('hidden');
  }
}

/** Lets people see what is under the mask, and do nothing with it yet. */
export function lookThroughSkeleton(): void {
  document.getElementById('loading-mask')?.classList.add('clear');
}

/** Takes the mask away once there is something to see under it: at once, for a viewer page may uncover the editor now. */
export function hideSkeleton(): void {
  document.getElementById('loading-mask')?.remove();
}
