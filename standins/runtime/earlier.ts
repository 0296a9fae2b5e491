#!/usr/bin/env node
/** The runtime with the habits of its earlier versions. */
import { habits } from './habits'

habits.areEarlier = true
await import('./openclaw')
