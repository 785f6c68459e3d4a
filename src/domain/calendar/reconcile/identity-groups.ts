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
    this.parents.set(identity, root);
    return root;
  }

  unite(a: string, b: string): void {
    const [root, other] = [this.rootOf(a), this.rootOf(b)].sort();
    if (root !== undefined && other !== undefined) this.parents.set(other, root);
  }
}
