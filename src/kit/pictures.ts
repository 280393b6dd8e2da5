const LONGEST = 1600

export async function loadPicture(path: string): Promise<HTMLImageElement> {
  const picture = new Image()
  // else a canvas that holds it can't be read
  picture.crossOrigin = 'anonymous'
  picture.src = path
  await picture.decode()
  return picture
}

export interface Region {
  left: number
  top: number
  width: number
  height: number
}

/** Part of a picture in another size, as a local file. See-through parts become white. */
export async function drawPicture(picture: HTMLImageElement, from: Region, width: number, height: number) {
  const canvas = Object.assign(document.createElement('canvas'), { width, height })
  const context = canvas.getContext('2d')!
  context.fillStyle = '#fff'
  context.fillRect(0, 0, width, height)
  context.drawImage(picture, from.left, from.top, from.width, from.height, 0, 0, width, height)
  return canvasFile(canvas, 'image/jpeg', 0.88)
}

/** A copy that is quickly sent. Pictures that are small already stay as they are. */
export async function compressPicture(path: string): Promise<string> {
  const picture = await loadPicture(path)
  const { naturalWidth: width, naturalHeight: height } = picture
  const scale = LONGEST / Math.max(width, height)
  if (scale >= 1) return path
  return drawPicture(picture, { left: 0, top: 0, width, height }, Math.round(width * scale), Math.round(height * scale))
}

/** What a canvas shows, as a local file. */
export async function canvasFile(canvas: HTMLCanvasElement, type?: string, quality?: number): Promise<string> {
  const file = await new Promise<Blob | null>(done => canvas.toBlob(done, type, quality))
  if (!file) throw new Error('图片处理失败')
  return URL.createObjectURL(file)
}
