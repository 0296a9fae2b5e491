/** The client of the public skill registry. It can't search or install yet. */
export class ClawHubService {}
