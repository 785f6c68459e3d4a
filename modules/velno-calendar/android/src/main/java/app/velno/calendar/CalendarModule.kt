package app.velno.calendar

import android.content.ContentUris
import android.database.Cursor
import android.net.Uri
import android.provider.CalendarContract.ACCOUNT_TYPE_LOCAL
import android.provider.CalendarContract.Calendars
import android.provider.CalendarContract.Instances
import expo.modules.kotlin.exception.Exceptions
import expo.modules.kotlin.modules.Module
import expo.modules.kotlin.modules.ModuleDefinition

/** The calendars on the phone and their events, also those that its calendar app hides. */
class CalendarModule : Module() {
  override fun definition() = ModuleDefinition {
    Name("VelnoCalendar")

    AsyncFunction("getCalendars") {
      val local = arrayOf(ACCOUNT_TYPE_LOCAL)
      rows(Calendars.CONTENT_URI, CALENDAR_COLUMNS, HAS_EVENTS, local, ::calendarOf)
    }

    // Every occurrence that touches the time, from and to in milliseconds.
    AsyncFunction("getInstances") { calendarId: String, from: Double, to: Double ->
      val uri = Instances.CONTENT_URI.buildUpon()
      ContentUris.appendId(uri, from.toLong())
      ContentUris.appendId(uri, to.toLong())
      val ofCalendar = "${Instances.CALENDAR_ID} = ?"
      rows(uri.build(), EVENT_COLUMNS, ofCalendar, arrayOf(calendarId), ::eventOf)
    }
  }

  private fun rows(
    uri: Uri,
    columns: Array<String>,
    where: String,
    values: Array<String>,
    read: (Cursor) -> Map<String, Any?>,
  ): List<Map<String, Any?>> {
    val context = appContext.reactContext ?: throw Exceptions.ReactContextLost()
    val cursor = context.contentResolver.query(uri, columns, where, values, null)
    // No answer must not pass for an empty calendar.
    checkNotNull(cursor) { "The phone's calendars gave no answer" }
    return cursor.use {
      buildList {
        while (it.moveToNext()) add(read(it))
      }
    }
  }
}

/**
 * Of a calendar whose sync the user has turned off, Android keeps the name and drops the events. It
 * counts as gone: taken for empty, it would call off all of the user's shifts.
 */
private const val HAS_EVENTS = "${Calendars.SYNC_EVENTS} != 0 OR ${Calendars.ACCOUNT_TYPE} = ?"

private val CALENDAR_COLUMNS = arrayOf(
  Calendars._ID,
  Calendars.CALENDAR_DISPLAY_NAME,
  Calendars.NAME,
  Calendars.IS_PRIMARY,
  Calendars.ACCOUNT_NAME,
  Calendars.ACCOUNT_TYPE,
)

private fun calendarOf(row: Cursor) = mapOf(
  "id" to row.text(Calendars._ID),
  "title" to row.text(Calendars.CALENDAR_DISPLAY_NAME),
  "name" to row.text(Calendars.NAME),
  "isPrimary" to row.number(Calendars.IS_PRIMARY)?.let { it != 0 },
  "source" to mapOf(
    "name" to row.text(Calendars.ACCOUNT_NAME),
    "type" to row.text(Calendars.ACCOUNT_TYPE),
  ),
)

private val EVENT_COLUMNS = arrayOf(
  Instances.EVENT_ID,
  Instances.TITLE,
  Instances.EVENT_LOCATION,
  Instances.DESCRIPTION,
  Instances.BEGIN,
  Instances.END,
  Instances.ALL_DAY,
  Instances.AVAILABILITY,
  Instances.STATUS,
  Instances.ORIGINAL_ID,
  Instances.RRULE,
  Instances.RDATE,
)

private fun eventOf(row: Cursor) = mapOf(
  "id" to row.text(Instances.EVENT_ID),
  "title" to row.text(Instances.TITLE),
  "location" to row.text(Instances.EVENT_LOCATION),
  "notes" to row.text(Instances.DESCRIPTION),
  "begin" to row.getLong(row.getColumnIndexOrThrow(Instances.BEGIN)).toDouble(),
  "end" to row.getLong(row.getColumnIndexOrThrow(Instances.END)).toDouble(),
  "allDay" to (row.number(Instances.ALL_DAY) == 1),
  "availability" to when (row.number(Instances.AVAILABILITY)) {
    Instances.AVAILABILITY_BUSY -> "busy"
    Instances.AVAILABILITY_FREE -> "free"
    Instances.AVAILABILITY_TENTATIVE -> "tentative"
    else -> "notSupported"
  },
  "status" to when (row.number(Instances.STATUS)) {
    Instances.STATUS_CONFIRMED -> "confirmed"
    Instances.STATUS_TENTATIVE -> "tentative"
    Instances.STATUS_CANCELED -> "canceled"
    else -> "none"
  },
  "originalId" to row.text(Instances.ORIGINAL_ID),
  // An event repeats by a rule, or on a list of dates.
  "recurrenceRule" to (row.text(Instances.RRULE) ?: row.text(Instances.RDATE)),
)

private fun Cursor.text(column: String): String? = getString(getColumnIndexOrThrow(column))

private fun Cursor.number(column: String): Int? {
  val index = getColumnIndexOrThrow(column)
  return if (isNull(index)) null else getInt(index)
}
