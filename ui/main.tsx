/*
 * Loads the base styles, then starts the page through `startPage`.
 */
import './base/styles.css'
import { startPage } from './boot/start-page'

startPage()
