import { strToU8, zipSync } from 'fflate'

const SPACES = [
  'xmlns:a="http://schemas.openxmlformats.org/drawingml/2006/main"',
  'xmlns:p="http://schemas.openxmlformats.org/presentationml/2006/main"',
  'xmlns:r="http://schemas.openxmlformats.org/officeDocument/2006/relationships"',
].join(' ')
const OFFICE = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships'
const KINDS = 'application/vnd.openxmlformats-officedocument'
const EMU = 9525

/** A chart of a text or a sheet: its own part, and the theme of its paper. */
export interface Chart {
  xml: string
  theme: string
  width: number
  height: number
}

const names = (...targets: string[]) =>
  `<Relationships xmlns="http://schemas.openxmlformats.org/package/2006/relationships">${targets
    .map((target, at) => {
      const [, kind] = /(\w+?)\d*\.xml$/.exec(target)!
      return `<Relationship Id="r${at}" Type="${OFFICE}/${kind === 'presentation' ? 'officeDocument' : kind}" Target="/ppt/${target}"/>`
    })
    .join('')}</Relationships>`
const tree = (inside = '') =>
  `<p:cSld><p:spTree><p:nvGrpSpPr><p:cNvPr id="1" name=""/><p:cNvGrpSpPr/><p:nvPr/></p:nvGrpSpPr><p:grpSpPr/>${inside}</p:spTree></p:cSld>`
const COLORS =
  '<p:clrMap bg1="lt1" tx1="dk1" bg2="lt2" tx2="dk2" accent1="accent1" accent2="accent2" accent3="accent3" accent4="accent4" accent5="accent5" accent6="accent6" hlink="hlink" folHlink="folHlink"/>'

/** A deck with one chart alone, as large as its slide: only slides have somebody who draws charts. */
export function chartDeck({ xml, theme, width, height }: Chart): ArrayBuffer {
  const [cx, cy] = [Math.round(width * EMU), Math.round(height * EMU)]
  const frame = `<p:graphicFrame><p:nvGraphicFramePr><p:cNvPr id="2" name=""/><p:cNvGraphicFramePr/><p:nvPr/></p:nvGraphicFramePr><p:xfrm><a:off x="0" y="0"/><a:ext cx="${cx}" cy="${cy}"/></p:xfrm><a:graphic><a:graphicData uri="http://schemas.openxmlformats.org/drawingml/2006/chart"><c:chart xmlns:c="http://schemas.openxmlformats.org/drawingml/2006/chart" r:id="r1"/></a:graphicData></a:graphic></p:graphicFrame>`
  const parts: Record<string, string> = {
    '_rels/.rels': names('presentation.xml'),
    'ppt/presentation.xml': `<p:presentation ${SPACES}><p:sldMasterIdLst><p:sldMasterId id="2147483648" r:id="r0"/></p:sldMasterIdLst><p:sldIdLst><p:sldId id="256" r:id="r1"/></p:sldIdLst><p:sldSz cx="${cx}" cy="${cy}"/></p:presentation>`,
    'ppt/_rels/presentation.xml.rels': names('slideMasters/slideMaster1.xml', 'slides/slide1.xml'),
    'ppt/slides/slide1.xml': `<p:sld ${SPACES}>${tree(frame)}</p:sld>`,
    'ppt/slides/_rels/slide1.xml.rels': names('slideLayouts/slideLayout1.xml', 'charts/chart1.xml'),
    'ppt/slideLayouts/slideLayout1.xml': `<p:sldLayout ${SPACES}>${tree()}</p:sldLayout>`,
    'ppt/slideLayouts/_rels/slideLayout1.xml.rels': names('slideMasters/slideMaster1.xml'),
    'ppt/slideMasters/slideMaster1.xml': `<p:sldMaster ${SPACES}>${tree()}${COLORS}</p:sldMaster>`,
    'ppt/slideMasters/_rels/slideMaster1.xml.rels': names('slideLayouts/slideLayout1.xml', 'theme/theme1.xml'),
    'ppt/theme/theme1.xml': theme || `<a:theme ${SPACES} name=""><a:themeElements/></a:theme>`,
    'ppt/charts/chart1.xml': xml,
  }
  const kinds: [string, string][] = [
    ['presentation', 'presentationml.presentation.main'],
    ['slides/slide1', 'presentationml.slide'],
    ['slideLayouts/slideLayout1', 'presentationml.slideLayout'],
    ['slideMasters/slideMaster1', 'presentationml.slideMaster'],
    ['theme/theme1', 'theme'],
    ['charts/chart1', 'drawingml.chart'],
  ]
  const overrides = kinds.map(
    ([part, kind]) => `<Override PartName="/ppt/${part}.xml" ContentType="${KINDS}.${kind}+xml"/>`,
  )
  parts['[Content_Types].xml'] =
    `<Types xmlns="http://schemas.openxmlformats.org/package/2006/content-types"><Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/>${overrides.join('')}</Types>`
  const bytes = Object.entries(parts).map(([path, text]) => [path, strToU8(text)])
  return zipSync(Object.fromEntries(bytes), { level: 0 }).buffer as ArrayBuffer
}
