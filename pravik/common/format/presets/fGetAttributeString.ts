/** A value as a literal of a generated table: whole numbers stay bare even where they come as texts. */
export function fGetAttributeString(value: unknown): string {
  if (Array.isArray(value)) return `[${value.map(fGetAttributeString).join(', ')}]`;
  const integer = Number.parseInt(String(value), 10);
  const isBare = !Number.isNaN(integer) && (typeof value !== 'string' || value === String(integer));
  return typeof value === 'string' && !isBare ? `"${value}"` : String(value);
}
