const steps = [8, 9, 10, 11, 12, 14, 16, 18, 20, 22, 24, 26, 28, 36, 48, 72];
const smallest = 8;
const largest = 72;
const limit = 300;

/** The next font size up or down: the sizes that menus offer, whole points below them and tens above. */
export function FontSize_IncreaseDecreaseValue(isIncrease: boolean, size: number): number {
  if (isIncrease) {
    if (size < smallest) return size >= smallest - 1 ? smallest : Math.floor(size + 1);
    if (size >= largest) return Math.min(limit, (Math.floor(size / 10) + 1) * 10);
    return steps.find((step) => step > size)!;
  }
  if (size <= smallest) return Math.max(1, Math.floor(size - 1));
  if (size > largest) return size <= largest + 8 ? largest : (Math.ceil(size / 10) - 1) * 10;
  return steps.findLast((step) => step < size)!;
}
