/** Unites identities into groups; the smallest identity of a group is its root. */
export class IdentityGroups {
  private readonly parents = new Map<string, string>();

  has(identity: string): boolean {
    return this.parents.has(identity);
  }

  rootOf(identity: string): string {
    let root = identity;
    for (let up = this.parents.get(root); up !== undefined && up !== root; ) {
      root = up;
      up = this.parents.get(root);
    }
    // Shortens the way for the next call, and enters an unknown identity as its own root, so has()
    // is true of it from then on.
    this.parents.set(identity, root);
    return root;
  }

  unite(a: string, b: string): void {
    const rootOfA = this.rootOf(a);
    const rootOfB = this.rootOf(b);
    // Equal roots end up here too, and the root just stays its own parent.
    if (rootOfA < rootOfB) this.parents.set(rootOfB, rootOfA);
    else this.parents.set(rootOfA, rootOfB);
  }
}
