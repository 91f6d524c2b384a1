import { perUserState } from '../backend/perUserState.ts'

/** A gift chest that was tapped in the inbox; the home page opens it. Every tap makes a new one. */
export interface PendingGiftChest {
  chestId: number
}

export const pendingGiftChestProvider = perUserState<PendingGiftChest | undefined>(undefined)
