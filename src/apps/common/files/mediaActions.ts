import type { PickedFile } from '@/kit/media'
import { choose, compressed } from './picking'

interface PickedImages {
  tempFilePaths: string[]
  tempFiles: PickedFile[]
}

export async function chooseImage({
  count = 1,
  sizeType = ['compressed'],
}: { count?: number; sizeType?: string[] } = {}): Promise<PickedImages> {
  const picked = await choose({ kind: 'image', count })
  const tempFiles = sizeType.includes('original') ? picked : await Promise.all(picked.map(compressed))
  return { tempFilePaths: tempFiles.map(({ path }) => path), tempFiles }
}

export async function chooseVideo(): Promise<PickedFile> {
  const [video] = await choose({ kind: 'video' })
  return video ?? Promise.reject()
}
