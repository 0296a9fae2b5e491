import { app } from 'electron'

app.setName('Kelvane')
