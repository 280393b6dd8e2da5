import { whenOut } from '../events/leaving'
import { whenMoved } from '../events/places'
import { endApprovals, settleApprovals } from './approvalSteps'

whenOut((server, { user }) => endApprovals(server, user))
whenMoved(settleApprovals)
