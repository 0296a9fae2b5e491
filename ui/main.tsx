import './shell/styles.css'
import { startPage } from './shell/boot/start-page'

startPage()
