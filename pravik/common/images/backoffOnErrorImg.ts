/** How long to wait before each new try. */
const delays = [100, 500, 2000];

/** Addresses that give the same answer however often they are asked. */
const isLocalData = /^(data|blob):/;

/**
 * Takes over the retries of a picture that fails: its error handler hears of the failure only when the last try has
 * failed too. Set the handlers before.
 */
export function backoffOnErrorImg(
  image: HTMLImageElement,
  retry: (image: HTMLImageElement) => void = (again) => {
    const { src } = again;
    again.src = src;
  },
): void {
  const onError = image.onerror;
  let tries = 0;
  image.onerror = (...event) => {
    const delay = delays[tries++];
    if (delay === undefined || isLocalData.test(image.src)) onError?.apply(image, event);
    else setTimeout(() => retry(image), delay);
  };
}
