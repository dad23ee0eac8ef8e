import { ref } from 'vue'
import type { Message } from './reads'
import { playSound } from '@/platform/audio'

/** The voice message that is playing, until it ends or another one begins. */
export function usePlayed() {
  const playing = ref('')
  async function play({ key, message }: Pick<Message, 'key' | 'message'>) {
    const sound = playSound(message)
    playing.value = key
    await sound
    if (playing.value === key) playing.value = ''
  }
  return { playing, play }
}
