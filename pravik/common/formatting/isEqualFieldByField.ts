const tolerance = 0.001;

/**
 * Whether the second record has every set value of the first: numbers within a tolerance, records inside them by the same
 * rule. What only the second has plays no part.
 */
export function isEqualFieldByField(first?: object | null, second?: object | null): boolean {
  if (!first || !second) return false;
  const others = second as Record<string, unknown>;
  return Object.entries(first).every(([name, value]) => {
    const other = others[name];
    if (value === undefined || value === other) return true;
    if (typeof value === 'number' && typeof other === 'number') return Math.abs(value - other) <= tolerance;
    return typeof value === 'object' && typeof other === 'object' && isEqualFieldByField(value, other);
  });
}
