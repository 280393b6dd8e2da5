import './auth'
import './events'
import './menus'
import './teams'
