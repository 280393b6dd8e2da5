import { ContentClass } from '../../src/model/eventClasses'
import { addableKind } from './eventsAdding'

addableKind(
  ContentClass.Result,
  { title: '成果', icon: 'e6b0', viewPath: 'apps/durationevent/cards/CtlPopRichContent' },
  { name: '成果', order: 20 },
)
