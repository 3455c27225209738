import { account } from './account/area'
import { arduino } from './arduino/area'
import { assets } from './assets/area'
import { classDuties } from './class-duties/area'
import { classEntry } from './class-entry/area'
import { cloudData } from './cloud-data/area'
import type { Area } from './core/service'
import { equipment } from './equipment/area'
import { errorReports } from './error-reports/area'
import { exam } from './exam/area'
import { feedback } from './feedback/area'
import { homework } from './homework/area'
import { lessons } from './lessons/area'
import { liveClass } from './live-class/area'
import { logStore } from './log-store/area'
import { map } from './map/area'
import { materials } from './materials/area'
import { media } from './media/area'
import { messaging } from './messaging/area'
import { orders } from './orders/area'
import { rtc } from './rtc/area'
import { secondClass } from './second-class/area'
import { softwares } from './softwares/area'
import { speech } from './speech/area'
import { stars } from './stars/area'
import { storage } from './storage/area'
import { time } from './time/area'
import { update } from './update/area'
import { webSite } from './web-site/area'
import { works } from './works/area'

/** Every area of the service; each registers its own routes. */
export const areas: Area[] = [
  // One a line, by name.
  account,
  arduino,
  assets,
  classDuties,
  classEntry,
  cloudData,
  equipment,
  errorReports,
  exam,
  feedback,
  homework,
  lessons,
  liveClass,
  logStore,
  map,
  materials,
  media,
  messaging,
  orders,
  rtc,
  secondClass,
  softwares,
  speech,
  stars,
  storage,
  time,
  update,
  webSite,
  works,
]
