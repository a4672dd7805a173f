/** Plays evenings as soon as it is loaded, and prints what became of each: with the app's code in a file, from a seed on. */

import { readFileSync } from 'node:fs'
import { programOf } from '../pretended/page'
import { planOf } from './evening'
import { liveThroughInNode } from './inNode'

const [file = '', ...numbers] = process.argv.slice(2)
const [first = 1, count = 1, stride = 1] = numbers.map(Number)

const program = programOf(readFileSync(file, 'utf8'))
for (let seed = first; seed < first + count * stride; seed += stride) {
  const begun = process.cpuUsage()
  const wrongs = await liveThroughInNode(program, seed)
  const ms = Math.round(process.cpuUsage(begun).user / 1000)
  console.log(JSON.stringify({ seed, hardships: planOf(seed).hardships, ms, wrongs }))
}
