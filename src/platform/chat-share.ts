/** A card that opens a page of the mini program in a chat. */
export interface ChatCard {
  appId: string
  miniId: string
  path: string
  title: string
  /** The card's second line. */
  summary: string
  /** A picture's path or address; empty for none. */
  imageUrl: string
  /** Opens where the mini program can't. */
  webUrl: string
}

/** Posts a card into a chat. Only a shell around the program can; elsewhere it fails as without a chat program. */
export function shareCard(card: ChatCard): Promise<unknown> {
  const { phoneShell } = globalThis as { phoneShell?: { shareCard?(card: ChatCard): Promise<unknown> } }
  return phoneShell?.shareCard?.(card) ?? Promise.reject(new Error('not installed'))
}
