import { nextTick, shallowRef, type Ref } from 'vue'
import { late } from '@/kit/late'
import { showFailure } from '@/services/failure'
import { FileService } from '@/services/files/fileService'
import { withLateMark } from '../page/lateMark'
import { pictureOf, type FileItem } from './fileItems'

interface Viewer {
  open(pictures: string[], at: number): unknown
}

const loadViewer = late(() => import('./PictureViewer.vue'))

/** Shows one of several pictures over the whole screen. The page draws `PictureViewer`, which loads for the first one. */
export function usePictures(viewer: Readonly<Ref<Viewer | null>>, pictures: () => FileItem[]) {
  const PictureViewer = shallowRef<Awaited<ReturnType<typeof loadViewer>>['default']>()
  let viewed: FileItem[] = []

  async function showPicture(file: FileItem) {
    try {
      PictureViewer.value ??= (await withLateMark(loadViewer())).default
    } catch (error) {
      return showFailure(error)
    }
    await nextTick()
    viewed = pictures().length ? [...pictures()] : [file]
    await Promise.all(viewed.map(FileService.forgetDeleted))
    const at = viewed.findIndex(({ id }) => id === file.id)
    // its page may have been left meanwhile
    viewer.value?.open(viewed.map(pictureOf), at)
  }

  return { PictureViewer, showPicture, viewedAt: (at: number) => viewed[at] }
}
