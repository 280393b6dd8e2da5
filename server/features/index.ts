import './auth'
import './menus'
import './teams'
