/** So much of the page comes back when a keyboard goes. */
const leastKeyboard = 100;

/** Some keyboards go without a word to the field that had them. A phone that is turned keeps its own. */
export function whenKeyboardGoes(run: () => void): void {
  let [width, height] = [innerWidth, innerHeight];
  window.addEventListener('resize', () => {
    const isGone = innerWidth === width && innerHeight > height + leastKeyboard;
    [width, height] = [innerWidth, innerHeight];
    if (isGone) run();
  });
}
