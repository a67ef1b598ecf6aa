/** The interface is drawn for these pixel ratios. The last one stands for all higher ones. */
const ratioClasses = [
  [1, 'pixel-ratio__1'],
  [1.25, 'pixel-ratio__1_25'],
  [1.5, 'pixel-ratio__1_5'],
  [1.75, 'pixel-ratio__1_75'],
  [2, 'pixel-ratio__2'],
  [2.25, 'pixel-ratio__2_5'],
] as const;

export const defaultRatioClass = ratioClasses[0][1];

export const ratioOfClass = (name: string): number | undefined => ratioClasses.find((entry) => entry[1] === name)?.[0];

/** The class for a screen: that of the highest ratio which the screen reaches. */
export const classOfRatio = (ratio: number): string =>
  ratioClasses.findLast(([least]) => ratio >= least - 0.01)?.[1] ?? defaultRatioClass;

/** Keeps the body's pixel-ratio class in step with the screen that shows the page. */
export function followPixelRatio(): void {
  const { classList } = document.body;
  const update = (): void => {
    const name = classOfRatio(devicePixelRatio);
    if (!classList.contains(name)) {
      classList.remove(...ratioClasses.map((entry) => entry[1]));
      classList.add(name);
    }
    // The query fits the ratio of now alone: it speaks at the next change, and is then asked anew.
    matchMedia(`(resolution: ${devicePixelRatio}dppx)`).addEventListener('change', update, { once: true });
  };
  update();
}
