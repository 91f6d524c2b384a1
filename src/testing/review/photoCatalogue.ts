import { formatDayKeyShort } from '../../core/formats.ts'
import type { ReportPhoto, TestReport } from '../../records/report.ts'
import type { Translate } from '../../ui/strings.ts'

/** One photo among all that can be compared. */
export interface PhotoCatalogueEntry {
  /** The quota day of its report, "yyyy-MM-dd". */
  day: string
  photo: ReportPhoto
  /** Its place in its report, from 1; none when only another photo tells of it. */
  place: { number: number; count: number } | undefined
  /** For a photo of another app. */
  appName: string | undefined
}

/** The photos of the reports, then the earlier ones that they are like, each once. */
export function buildPhotoCatalogue(reports: readonly TestReport[]): PhotoCatalogueEntry[] {
  const own = reports.flatMap(({ day, images }) => images.map((photo, index): PhotoCatalogueEntry => ({
    day, photo, place: { number: index + 1, count: images.length }, appName: undefined,
  })))
  const listed = new Set(own.map(({ photo }) => photo.id))
  const referenced: PhotoCatalogueEntry[] = []
  for (const { appId, images } of reports) {
    for (const { similarToImageId: id, similarUrl: url, similarDay, similarAppId, similarAppName } of images) {
      if (id === undefined || url === undefined || listed.has(id)) continue
      listed.add(id)
      referenced.push({
        day: similarDay ?? '',
        photo: { ...unmatched, id, url },
        place: undefined,
        appName: similarAppId !== undefined && similarAppId !== appId ? similarAppName : undefined,
      })
    }
  }
  return [...own, ...referenced]
}

const unmatched: Omit<ReportPhoto, 'id' | 'url'> = {
  similarity: 0,
  similarToReportId: undefined,
  similarToImageId: undefined,
  similarUrl: undefined,
  similarDay: undefined,
  similarAppId: undefined,
  similarAppName: undefined,
}

export const isMatched = ({ similarToReportId }: ReportPhoto): boolean => similarToReportId !== undefined

/** The place of a photo in a catalogue; none for an unknown one. */
export function indexOfPhoto(catalogue: readonly PhotoCatalogueEntry[], id: string | undefined): number | undefined {
  if (id === undefined || id === '') return undefined
  const index = catalogue.findIndex(({ photo }) => photo.id === id)
  return index < 0 ? undefined : index
}

/** The same for a photo that may have no identifier; the first place for an unknown one. */
export const indexOfDayPhoto = (catalogue: readonly PhotoCatalogueEntry[], day: string, url: string): number =>
  Math.max(0, catalogue.findIndex((entry) => entry.day === day && entry.photo.url === url))

/** The report, with its tester's other ones behind it. */
export const withOthers = (report: TestReport, others: readonly TestReport[]): TestReport[] =>
  [report, ...others.filter(({ id }) => id !== report.id)]

export interface PhotosToCompare {
  catalogue: readonly PhotoCatalogueEntry[]
  /** The report's photo; none when it has no photos. */
  current: ReportPhoto | undefined
  /** The earlier photo that the current one is like. */
  match: PhotoCatalogueEntry | undefined
  /** The latest earlier day that has photos. */
  earlier: TestReport | undefined
}

/** A report's photo beside an earlier one: what the owner judges by. `days` are the tester's reports, the newest first. */
export function photosToCompare(report: TestReport, days: readonly TestReport[]): PhotosToCompare {
  const reports = days.some(({ id }) => id === report.id) ? days : [report, ...days]
  const catalogue = buildPhotoCatalogue(reports)
  const current = report.images.find((photo) => !isMatched(photo)) ?? mostSimilar(report.images)
  const matchIndex = current && isMatched(current) ? indexOfPhoto(catalogue, current.similarToImageId) : undefined
  return {
    catalogue,
    current,
    match: matchIndex === undefined ? undefined : catalogue[matchIndex],
    earlier: reports.find(({ day, images }) => day < report.day && images.length > 0),
  }
}

const mostSimilar = (photos: readonly ReportPhoto[]): ReportPhoto | undefined =>
  photos.reduce<ReportPhoto | undefined>((most, photo) => (most && most.similarity >= photo.similarity ? most : photo), undefined)

/** As part of a sentence: "photo 2/3 from 01/07 of app Recipes". */
export function photoLabel({ day, place, appName }: PhotoCatalogueEntry, t: Translate): string {
  const date = formatDayKeyShort(day)
  const label = place
    ? t(`ảnh ${place.number}/${place.count} ngày ${date}`, `photo ${place.number}/${place.count} from ${date}`)
    : t(`ảnh ngày ${date}`, `a photo from ${date}`)
  return appName === undefined || appName === '' ? label : label + t(` của app ${appName}`, ` of app ${appName}`)
}

export interface PhotoRelations {
  /** The earlier photo that this one is like, as its place in the catalogue. */
  match: number | undefined
  /** Later photos that are like this one. */
  matchedBy: readonly number[]
}

export function relationsOf(catalogue: readonly PhotoCatalogueEntry[], index: number): PhotoRelations {
  const photo = catalogue[index]?.photo
  const matchedBy = photo === undefined || photo.id === ''
    ? []
    : catalogue.flatMap((entry, place) => (entry.photo.similarToImageId === photo.id ? [place] : []))
  return { match: indexOfPhoto(catalogue, photo?.similarToImageId), matchedBy }
}
