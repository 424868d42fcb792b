/** Shares to a chat go through the phone's chat application; a browser has no way into it. */
export interface ChatShare {
  shareMiniProgram(card: {
    appId: string
    miniId: string
    path: string
    title: string
    imageUrl: string
    webUrl: string
  }): Promise<void>
  sharePicture(filePath: string): Promise<void>
}

let provider: ChatShare | null = null

export const chatShare = (): ChatShare | null => provider

export function provideChatShare(value: ChatShare | null) {
  provider = value
}
