import { nextTick, ref, watch, type Ref } from 'vue'
import { pictureOf, type FileItem } from './fileItems'

interface Viewer {
  open(pictures: string[], at: number): unknown
}

/** Shows one of several pictures over the whole screen. The viewer loads for the first one, which waits for it. */
export function usePictures(viewer: Readonly<Ref<Viewer | null>>, pictures: () => FileItem[]) {
  const isNeeded = ref(false)
  let viewed: FileItem[] = []

  async function showPicture(file: FileItem) {
    isNeeded.value = true
    await nextTick()
    viewed = pictures().length ? [...pictures()] : [file]
    const at = viewed.findIndex(({ id }) => id === file.id)
    const open = () => viewer.value!.open(viewed.map(pictureOf), at)
    if (viewer.value) open()
    else watch(viewer, open, { once: true })
  }

  return { isNeeded, showPicture, viewedAt: (at: number) => viewed[at] }
}
