package android.provider;

import android.net.Uri;

public final class CalendarContract {
  public static final String ACCOUNT_TYPE_LOCAL = "LOCAL";

  protected interface SyncColumns {
    String ACCOUNT_NAME = "account_name";
    String ACCOUNT_TYPE = "account_type";
  }

  protected interface CalendarColumns {
    String CALENDAR_DISPLAY_NAME = "calendar_displayName";
    String IS_PRIMARY = "isPrimary";
    String SYNC_EVENTS = "sync_events";
  }

  protected interface EventsColumns {
    String ALL_DAY = "allDay";
    String AVAILABILITY = "availability";
    int AVAILABILITY_BUSY = 0;
    int AVAILABILITY_FREE = 1;
    int AVAILABILITY_TENTATIVE = 2;
    String CALENDAR_ID = "calendar_id";
    String DESCRIPTION = "description";
    String EVENT_LOCATION = "eventLocation";
    String ORIGINAL_ID = "original_id";
    String RDATE = "rdate";
    String RRULE = "rrule";
    String STATUS = "eventStatus";
    int STATUS_CANCELED = 2;
    int STATUS_CONFIRMED = 1;
    int STATUS_TENTATIVE = 0;
    String TITLE = "title";
  }

  public static final class Calendars implements BaseColumns, SyncColumns, CalendarColumns {
    public static final Uri CONTENT_URI = null;
    public static final String NAME = "name";
  }

  public static final class Instances implements BaseColumns, EventsColumns, CalendarColumns {
    public static final Uri CONTENT_URI = null;
    public static final String BEGIN = "begin";
    public static final String END = "end";
    public static final String EVENT_ID = "event_id";
  }
}
