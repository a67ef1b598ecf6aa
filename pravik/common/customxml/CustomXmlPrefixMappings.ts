/** The namespaces of a part of data with their prefixes, both ways. */
export class CustomXmlPrefixMappings {
  /** Namespace to prefix, and prefix to namespace. */
  private readonly prefixMappings = new Map<string, string>();
  private readonly prefix = new Map<string, string>();

  addNamespace(prefix: string, namespace: string): void {
    if (!prefix || !namespace) return;
    const old = this.prefixMappings.get(namespace);
    if (old !== undefined) this.prefix.delete(old);
    this.prefixMappings.set(namespace, prefix);
    this.prefix.set(prefix, namespace);
  }

  getPrefixes(): string[] {
    return [...this.prefix.keys()];
  }
  getNamespaces(): string[] {
    return [...this.prefixMappings.keys()];
  }
  getNsCount(): number {
    return this.prefixMappings.size;
  }
  getNamespace(prefix: string): string | undefined {
    return this.prefix.get(prefix);
  }
  getPrefix(namespace: string): string | undefined {
    return this.prefixMappings.get(namespace);
  }
}
