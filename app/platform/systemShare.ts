import { openOverlay } from './overlay'

/**
 * "left": the user closed the share sheet; "later": a window asks for the tap that the browser
 * wants, and the rest happens there; "impossible": this browser shares no files.
 */
type ShareResult = 'shared' | 'left' | 'later' | 'impossible'

/** Hands files or a link to the phone's own share sheet. */
export async function shareBySystem(data: ShareData): Promise<ShareResult> {
  if (!navigator.share || (data.files && !navigator.canShare?.(data))) return 'impossible'
  try {
    await navigator.share(data)
    return 'shared'
  } catch (error) {
    const { name } = error as Error
    if (name === 'AbortError') return 'left'
    if (name !== 'NotAllowedError') return 'impossible'
    // The tap was too long ago. Not awaited, or the caller's mask would cover the window.
    void openOverlay('oneMoreTap', { data })
    return 'later'
  }
}

export const shareFiles = (files: File[], text?: string) =>
  shareBySystem(text ? { files, text } : { files })
