/** Shows the parts of the loading mask that resemble the editor on its way. */
export function showSkeleton(): void {
  const isPdf = new URLSearchParams(location.search).get('fileType') === 'pdf';
  document.body.classList.toggle('pdf-form', isPdf);
  for (const selector of ['.skheader', isPdf ? '#sktoolbar-pdf' : '#sktoolbar', '.skpage']) {
    document.querySelector(`#loading-mask ${selector}`)?.removeAttribute('hidden');
  }
}
