import './shell/styles.css'
import { startPage } from './boot/start-page'

startPage()
