/** Signs that relate two sides: what an operator with limits runs over ends before them. */
export const relationSigns: ReadonlySet<string> = new Set('=<>≤≥≠≡≈≅≃∼≪≫→←↔⇒⇐⇔⟹⟺∝≔');
