import { sourceOf } from '../../event-links';

/** Two identities of one event. */
export type LinkedPair = readonly [string, string];

/** Which events are one. Two that a source shows at the same time never are. */
export class IdentityGroups {
  /** `isAccepted` tells the events of which there is a shift that is to take place. */
  constructor(
    readonly isAccepted: (identity: string) => boolean,
    private readonly isThere: (identity: string) => boolean = () => true,
    private readonly parents = new Map<string, string>(),
    /** The events of each group, by its root; an event that is alone has no entry. */
    private readonly members = new Map<string, readonly string[]>(),
  ) {}

  /** The very same groups, seen at a time when only these events are there. */
  among(isThere: (identity: string) => boolean): IdentityGroups {
    return new IdentityGroups(this.isAccepted, isThere, this.parents, this.members);
  }

  rootOf(identity: string): string {
    let root = identity;
    for (let up = this.parents.get(root); up !== undefined; up = this.parents.get(root)) root = up;
    if (root !== identity) this.parents.set(identity, root);
    return root;
  }

  /** The events that are there and are one with this one, itself included. */
  presentWith(identity: string): string[] {
    return this.membersOf(identity).filter(this.isThere);
  }

  /** The event that stands for all copies of one: any, but the same for each of them. */
  leaderOf(identity: string): string {
    return this.members.get(this.rootOf(identity))?.find(this.isThere) ?? identity;
  }

  /** Whether each of so many sources has its copy already. */
  isFull(identity: string, sources: number): boolean {
    const members = this.members.get(this.rootOf(identity));
    return members !== undefined && members.filter(this.isThere).length === sources;
  }

  /** Looks never make one event of two that the user accepted as two shifts. */
  mayUnite(a: string, b: string): boolean {
    if (this.rootOf(a) === this.rootOf(b)) return false;
    const events = this.presentWith(a);
    const others = this.presentWith(b);
    return (
      !clash(events, others) && !(events.some(this.isAccepted) && others.some(this.isAccepted))
    );
  }

  /** Unites what looks like one. */
  uniteAlike(a: string, b: string): void {
    if (this.mayUnite(a, b)) this.join(a, b);
  }

  /** Unites what is known to be one, unless that can't be. */
  unite(a: string, b: string): void {
    if (!clash(this.presentWith(a), this.presentWith(b))) this.join(a, b);
  }

  /** Unites whatever they are. */
  join(a: string, b: string): void {
    const root = this.rootOf(a);
    const joining = this.rootOf(b);
    if (root === joining) return;
    this.members.set(root, [...this.membersOf(root), ...this.membersOf(joining)]);
    this.parents.set(joining, root);
  }

  private membersOf(identity: string): readonly string[] {
    const root = this.rootOf(identity);
    return this.members.get(root) ?? [root];
  }
}

function clash(events: readonly string[], others: readonly string[]): boolean {
  return events.some((event) => others.some((other) => sourceOf(other) === sourceOf(event)));
}
