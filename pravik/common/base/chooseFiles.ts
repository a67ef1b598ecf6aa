const mark = 'data-choosing';

/**
 * Opens the system's dialog for files, which only a press of a person may do. Nothing comes of a closed dialog. Some
 * browsers forget an input that is in no page while people look through their pictures, and their choice with it.
 */
export function chooseFiles(accept: string, take: (files: readonly File[]) => void, isMany = false): void {
  document.querySelector(`input[${mark}]`)?.remove();
  const input = document.createElement('input');
  Object.assign(input, { type: 'file', hidden: true, multiple: isMany, accept });
  input.setAttribute(mark, '');
  input.addEventListener('change', () => {
    const files = [...(input.files ?? [])];
    input.remove();
    if (files.length > 0) take(files);
  });
  // Nobody has pressed anything in the page.
  input.addEventListener('click', (event) => event.stopPropagation());
  document.body.append(input);
  input.click();
}
