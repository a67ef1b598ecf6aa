const turn = 2 * Math.PI;

/** The angle within one turn: from 0 on, and below 2π. */
export function normalizeRotate(angle: number): number {
  const rest = angle % turn;
  // A tiny negative angle and a full turn come to a full turn again.
  const positive = rest < 0 ? rest + turn : rest;
  return positive >= turn ? 0 : positive;
}

/**
 * Whether a turned drawing still lies about as it stands: its width is nearer to the horizontal than its height. Otherwise
 * its bounds are as wide as the drawing is high.
 */
export function checkNormalRotate(angle: number): boolean {
  const quarters = normalizeRotate(angle) / (Math.PI / 4);
  return quarters < 1 || (quarters >= 3 && quarters < 5) || quarters >= 7;
}
